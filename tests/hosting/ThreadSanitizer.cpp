// Windows need fonts, which pango looks up on threads of its own. They are kept in order by locks that the thread sanitizer can't see.

#ifdef __SANITIZE_THREAD__
extern "C" __attribute__((visibility("default"))) const char* __tsan_default_suppressions() {
    return "called_from_lib:libfontconfig.so\ncalled_from_lib:libglib-2.0.so\n";
}
#endif

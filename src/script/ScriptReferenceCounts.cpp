// The script library counts references with these functions. Debian's build of it also checks itself with them: it ends the
// whole process as soon as anything has a million references, which a script reaches with one array. These take the place
// of the library's own when it is linked; the linker reports it when a later version of the library has others.

#include "script/AngelScript.h"

namespace AngelScript {

class asCAtomic {
public:
    asCAtomic();
    asDWORD get() const;
    void set(asDWORD value);
    asDWORD atomicInc();
    asDWORD atomicDec();

private:
    asDWORD value;
};

asCAtomic::asCAtomic() : value(0) {}
asDWORD asCAtomic::get() const {
    return __atomic_load_n(&value, __ATOMIC_SEQ_CST);
}
void asCAtomic::set(asDWORD newValue) {
    __atomic_store_n(&value, newValue, __ATOMIC_SEQ_CST);
}
asDWORD asCAtomic::atomicInc() {
    return __atomic_add_fetch(&value, 1, __ATOMIC_SEQ_CST);
}
asDWORD asCAtomic::atomicDec() {
    return __atomic_sub_fetch(&value, 1, __ATOMIC_SEQ_CST);
}

extern "C" {

int asAtomicInc(int& value) {
    return __atomic_add_fetch(&value, 1, __ATOMIC_SEQ_CST);
}
int asAtomicDec(int& value) {
    return __atomic_sub_fetch(&value, 1, __ATOMIC_SEQ_CST);
}
}

}

#pragma once

namespace Foundation {

class Selector;
class Object;
class Class;
template <class T>
class Ref;

struct Point;
struct Size;
struct Rect;

class Array;
class Data;
class Notification;
class Number;
class String;
class Thread;
class Timer;

class AutoreleasePool;
class RunLoop;

}

#pragma once

namespace Quartz {

class Object;
template <class T>
class Ref;

struct Point;
struct Size;
struct Rectangle;
struct Transform;
struct Color;
struct PixelLayout;

class Context;
class Font;
class Image;
class Layer;
class Region;
class TextLine;

}

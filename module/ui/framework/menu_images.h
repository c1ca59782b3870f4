// Which picture stands for a program in menus, by the number that the suite gives its pictures. The table is
// suite/menu_images.txt.
#pragma once
#include "platform/ui/controls/picture.h"
#include <span>

struct TKorvanMenuImageManager {
    // Number of a program's picture; program -1 is the module itself, which has none when it opens a menu. Without an
    // entry the hint counts, else "0000": no picture.
    static QString GetImageKod(int module, int program, const QString& menuHint = {}, bool hasChildMenu = false);
    // the first entry of a program stays
    static void AddToImageList(int product, int module, int program, const QString& kod);
    static void FillImageList(TImageList& images);  // all pictures; GetImageIndex is the place in it
    static int GetImageIndex(const QString& kod);   // -1: no picture
    // its name in the icon theme, else that of its module; null without one
    static const char* IconOf(int module, int program);
    // Pixels (0xAARRGGBB, row by row) near the old colour shade from it, at the top left, to the new one, at the bottom
    // right.
    static void ConvertColorSmoothly(std::span<uint32_t> pixels, int width, uint32_t oldColor, uint32_t newColor);
    static int GetWidgetImageIndex(const QString& widgetClass);  // of a window of the desk; 0 for an unknown one
};

// Rectangles, fonts and canvases for scripts.
#pragma once
#include "platform/script/object.h"
#include "platform/ui/control.h"

class TKorRect : public TScriptObject {  // a copy: changing it changes no control
public:
    explicit TKorRect(const TBounds& of = {}) : Left(of.x), Top(of.y), Right(of.x + of.w), Bottom(of.y + of.h) {}
    const TScriptMembers& Members() const override;
    int Left, Top, Right, Bottom;
};

class TKorFont : public TScriptObject {  // its own, unless a descendant stands for that of something else
public:
    const TScriptMembers& Members() const override;
    virtual TFont Font() const { return own; }
    virtual void SetFont(const TFont& font) { own = font; }
private:
    TFont own;
};

TScriptValue WrapCanvas(class TPaintBox& box);
TScriptValue CreateGraphUtil();

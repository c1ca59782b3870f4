// Pictures, lines and frames; a list of icons.
#pragma once
#include "platform/ui/control.h"
#include <QByteArray>

class TImageList : public TComponent {  // names of icons, not bitmaps: the renderer draws them in any size
public:
    using TComponent::TComponent;
    int Count() const { return int(names.size()); }
    int AddMasked(const QString& icon)
    {
        names.push_back(icon);
        return Count() - 1;
    }
    QString Icon(int i) const { return i >= 0 && i < Count() ? names[size_t(i)] : QString(); }
    void Clear() { names.clear(); }
private:
    std::vector<QString> names;
};

class TImage : public TControl {
public:
    using TControl::TControl;
    const QByteArray& Picture() const { return picture; }  // the bytes of a picture file, or the name of an icon
    void SetPicture(const QByteArray& data)
    {
        picture = data;
        Changed(TChange::Look);
    }
    bool LoadFromFile(const QString& file);  // false, and the picture stays, when it cannot be read
    bool Stretch() const { return stretch; }
    void SetStretch(bool on)
    {
        stretch = on;
        Changed(TChange::Look);
    }
    bool Center() const { return center; }
    void SetCenter(bool on)
    {
        center = on;
        Changed(TChange::Look);
    }
    bool Proportional() const { return proportional; }
    void SetProportional(bool on)
    {
        proportional = on;
        Changed(TChange::Look);
    }
    const TPropTable& PropTable() const override;
private:
    QByteArray picture;
    bool stretch = false, center = false, proportional = false;
};

enum TShapeType : uint8_t { stRectangle, stSquare, stRoundRect, stRoundSquare, stEllipse, stCircle };
class TShape : public TControl {  // filled with its colour
public:
    using TControl::TControl;
    TShapeType Shape() const { return shape; }
    void SetShape(TShapeType s)
    {
        shape = s;
        Changed(TChange::Look);
    }
    const TPropTable& PropTable() const override;
private:
    TShapeType shape = stRectangle;
};
enum TBevelShape : uint8_t { bsBox, bsFrame, bsTopLine, bsBottomLine, bsLeftLine, bsRightLine, bsSpacer };
class TBevel : public TControl {
public:
    using TControl::TControl;
    TBevelShape Shape() const { return shape; }
    void SetShape(TBevelShape s)
    {
        shape = s;
        Changed(TChange::Look);
    }
    const TPropTable& PropTable() const override;
private:
    TBevelShape shape = bsBox;
};

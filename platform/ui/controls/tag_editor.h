// Short texts as boxes, each with a cross that takes it away, and a field after the last one for the next. Enter,
// blank, comma and semicolon finish a text; Backspace in the empty field takes the last one back.
#pragma once
#include "platform/base/string_list.h"
#include "platform/ui/controls/edit.h"

class TTagEditor : public TWinControl {
public:
    explicit TTagEditor(TComponent* owner, const char* name = "");
    TStrings Tags;     // an object beside each text
    void ClearTags();  // and the field
    bool OwnsParts() const override { return true; }
    bool IsField() const override { return true; }
    QString Text() const override { return Tags.CommaText(); }
    void SetText(const QString& text) override { Tags.SetCommaText(text); }

    bool SpaceAccepts = true, CommaAccepts = true, SemicolonAccepts = true;
    bool TrimInput = true;
    bool AllowDuplicates = false;                 // same texts, case counts
    bool MultiLine() const { return multiLine; }  // boxes wrap onto further rows
    void SetMultiLine(bool on);
    bool AutoHeight = false;  // as high as its rows need
    TColor TagColor = clDefault, TextColor = clDefault;
    static constexpr int Spacing = 6, TagHeight = 24;

    TEvent<TComponent*, int, const QString&> OnTagClick;    // index, text
    TEvent<TComponent*, int, const QString&> OnTagAdded;    // number of texts now, text
    TEvent<TComponent*, int, const QString&> OnTagRemoved;  // former index, text
    TNotifyEvent OnChange;
    // by the cross: the handler says whether it may go
    TEvent<TComponent*, int, const QString&, bool&> OnRemoveConfirm;
    TEvent<TComponent*, QString&, void*&> OnBeforeAccept;  // may change the text and give it an object

    struct TPlace {
        TBounds box;
        int cross = 0;
    };  // where the cross begins; 0 while there is no room for crosses
    const std::vector<TPlace>& Places() const { return places; }

    void MouseDown(TMouseButton button, unsigned shift, int x, int y) override;
    void MouseUp(TMouseButton button, unsigned shift, int x, int y) override;
    bool KeyAction(uint16_t key, unsigned shift) override;
    void CharAction(char16_t key) override;
    const TPropTable& PropTable() const override;
protected:
    void Resized() override { Arrange(); }
private:
    friend class TTagField;
    enum : int { Nothing = -1, Field = -2 };
    struct THit {
        int tag = Nothing;
        bool cross = false;
        bool operator==(const THit&) const = default;
    };
    THit HitTest(int x, int y) const;
    void Arrange();
    void ShowField();
    void HideField();
    bool Accept();
    void Remove(int index, TComponent* sender);
    void Copy() const;
    void Paste();
    std::vector<TPlace> places;
    int fieldX = 0, fieldY = 0;
    THit pressed;
    TEdit* field;
    bool multiLine = false;
};

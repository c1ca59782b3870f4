// Gives a new code of a group table its name, above the list of those that are there. Leaving the name stores it.
#pragma once
#include "module/data/dataset/xquery.h"
#include "module/ui/controls/edits.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/korvan_grid.h"
#include "platform/ui/controls/container.h"

class TGrInput_Form : public TKorForm {
public:
    struct TCaptions {
        QString form, code, name;
    };
    TGrInput_Form(TComponent* owner, const TCaptions& captions, const QString& table, const QString& code);
    // clang-format off
    Own<TXQuery> Grup_Query{this, "Grup_Query"};
    Own<TDataSource> Grup_DS{this, "Grup_DS"};
    Ctl<TPanel> UstPnl{this, "UstPnl", {.align = alTop}};
    Ctl<TDBKEdit> grup_kod{UstPnl, "grup_kod", {.text = "Kod", .chars = 15, .source = Grup_DS, .field = "GRUP_KOD"}};
    Ctl<TDBKEdit> grup_isim{UstPnl, "grup_isim", {.text = "İsim", .chars = 34, .source = Grup_DS, .field = "GRUP_ISIM"}};
    Ctl<TEdit> golge_text{UstPnl, "golge_text", {.chars = -1, .enter = ON(golge_textEnter)}};
    Ctl<TKorvanGrid> Grup_Grid{this, "Grup_Grid", {.align = alClient}};
    // clang-format on
private:
    void Grup_QueryBeforePost(TXKorSet& set);
    void golge_textEnter(TComponent*);
};

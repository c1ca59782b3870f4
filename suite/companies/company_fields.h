// What documents say of their sender, as it is typed for a new company and for each of its branches.
#pragma once
#include "module/ui/controls/edits.h"

// Carries the eight texts that a branch and a new company have in common between the controls and
// a record. Show and Take go through the same pairs from FieldsOf, one in each direction, so what
// was shown is taken back into the same member. The record may be of any type with these members.
struct TSirketAlanlari {
    // Stands first because the controls below are constructed with it as their parent.
    TWinControl* const Group;
    // clang-format off
    Ctl<TKorEdit> Unvan{Group, "Unvan", {.label = 42107, .text = "Ü&nvan", .chars = 46, .max = 100}};
    // Room for both kinds: 10 digits of a company or 11 of a person.
    Ctl<TKorEdit> VergiNo{Group, "VergiNo", {.label = 42108, .text = "&VKN ya da TCKN", .chars = 14, .max = 11}};
    Ctl<TKorEdit> VergiDairesi{Group, "VergiDairesi", {.label = 30126, .text = "Vergi &dairesi", .chars = 30, .max = 50}};
    Ctl<TKorEdit> Adres{Group, "Adres", {.label = 30108, .text = "&Adres", .chars = 46, .max = 100}};
    Ctl<TKorEdit> Ilce{Group, "Ilce", {.label = 30109, .text = "İl&çe", .chars = 30, .max = 30}};
    Ctl<TKorEdit> Il{Group, "Il", {.label = 30110, .text = "İ&l", .chars = 30, .max = 30}};
    Ctl<TKorEdit> Telefon{Group, "Telefon", {.label = 30113, .text = "&Telefon", .chars = 20, .max = 20}};
    Ctl<TKorEdit> EPosta{Group, "EPosta", {.label = 30902, .text = "&E-posta", .chars = 46, .max = 100}};
    // clang-format on

    // The record is a branch or a new company.
    void Show(const auto& record) const
    {
        for (const auto& [field, text] : FieldsOf(record))
            field->SetText(*text);
    }
    void Take(auto& record) const
    {
        // Spaces at the ends go and several between words become one, as in ReadBranches.
        for (const auto& [field, text] : FieldsOf(record))
            *text = field->Text().simplified();
    }
    auto FieldsOf(auto& record) const
    {
        // The pointers lead into the record itself, so it must outlive the array. For a const
        // record they point to const texts, which Show can only read.
        return std::array{std::pair(Unvan.get(), &record.Title), std::pair(VergiNo.get(), &record.TaxNumber),
            std::pair(VergiDairesi.get(), &record.TaxOffice), std::pair(Adres.get(), &record.Address),
            std::pair(Ilce.get(), &record.District), std::pair(Il.get(), &record.City),
            std::pair(Telefon.get(), &record.Phone), std::pair(EPosta.get(), &record.Email)};
    }
};

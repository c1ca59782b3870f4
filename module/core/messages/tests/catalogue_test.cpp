// Fall-backs and languages of message texts, and files with damaged lines.
#include "module/core/messages/catalogue.h"
#include "module/core/messages/message_file.h"
#include "module/core/session/session.h"
#include "module/core/settings/special_params.h"
#include "platform/base/check.h"
#include "platform/ui/questions.h"

static void ADamagedLineIsSkipped()
{
    QStringList damaged;
    const TMessageTable table = ReadMessages(
        "# remark\n\n7\tKayıt\\nyok\tNo record\r\nx\tbozuk\tbroken\n8\n7\tyine\tagain\n9\tYalnız Türkçe\n", damaged);
    CHECK(table.size() == 2 && table[7].turkish == "Kayıt\nyok" && table[7].english == "No record");
    CHECK(table[9].english.isEmpty());
    CHECK(damaged.size() == 3 && damaged[0].startsWith("line 4:") && damaged[2].contains("7 stands twice"));
}

static void TextsFollowModuleAndLanguage()
{
    const auto text = [](int language, int current, int number, int module) {
        TSessionState state;
        state.AktifKorvanDilNo = language;
        state.AktifModulNo = current;
        TBasisClass session(state, std::make_shared<TG_VClass>(), {});
        SessionScope inForce(&session);
        return GetModuleMessageText(number, module);
    };
    enum { turkish, english, azerbaijani = 4 };
    CHECK(text(turkish, 1, -623, -1) == "Miktar");
    CHECK(text(english, 1, -623, 1) == "Quantity");  // a negative number is common whatever module is asked
    CHECK(text(azerbaijani, 1, 623, 255) == "Miktar");
    CHECK(text(english, 48, 943, -1) == "Customer code");
    CHECK(text(turkish, 1, 999999, -1) == "999999");
    CHECK(text(turkish, 1, -999999, -1) == "-999999");
    CHECK(text(turkish, 1, 3, 5000) == "3");
    CHECK(GetModuleMessageText(-623) == "Miktar");  // no session: Turkish, this module
}

// What is composed in Turkish has its English, too, with its values where they belong.
static void SentencesKeepTheirValues()
{
    TSessionState state;
    state.AktifKorvanDilNo = 1;
    TBasisClass session(state, std::make_shared<TG_VClass>(), {});
    const SessionScope inForce(&session);
    const std::pair<const char*, const char*> sentences[] = {
        {"\"A.C (1)\" adlı bir şirket var. Başka bir kısa ad yazın.",
            "There is a company \"A.C (1)\" already. Type another short name."},
        {"TARIH alanına \"x\ny\" yazılamaz.", "\"x\ny\" cannot be written into TARIH."},
        {"Üzerinde bulunduğunuz satır silinecektir.\r\nEmin misiniz?", "This line will be deleted.\nAre you sure?"},
        {"Böyle bir cümle yok: 1", "Böyle bir cümle yok: 1"}};
    for (const auto& [turkish, english] : sentences)
        CHECK(InLanguage(turkish) == english);
    const TWordsOnPaper inTurkish;
    CHECK(GetModuleMessageText(-623) == "Miktar" && InLanguage("Adresi yazın.") == "Adresi yazın.");
}

int main()
{
    ADamagedLineIsSkipped();
    TextsFollowModuleAndLanguage();
    SentencesKeepTheirValues();
    return failures;
}

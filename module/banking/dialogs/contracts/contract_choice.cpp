/*
 * Offers the active contracts of a customer and carries the chosen one into a document, or into
 * the caller's record when there is no document. Both entry points run a TContractChoice, which
 * reads the chosen contract again, checks its open amount and then the customer's balance, and
 * copies its terms last. BaglantiSec tells only whether a contract was taken. CariBaglantiKontrol
 * also acts on a refusal: unless a parameter allows the code to stay, it reports an error, empties
 * the customer field and breaks off.
 */
#include "module/banking/dialogs/contracts/contract_choice.h"
#include "module/banking/dialogs/contracts/contract_form.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/data/cards/customer.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/params/param_record.h"
#include "module/ui/framework/modal.h"
#include "platform/base/errors.h"
#include "platform/ui/controls/edit.h"
#include "platform/ui/questions.h"

namespace {
// None covers a question that was not asked, a customer without contracts and a cancelled dialog.
// It is kept apart from Refused because only a refusal may throw out the customer that was typed.
enum class TContractAnswer : uint8_t { None, Refused, Taken };

class TContractChoice {
public:
    // A document knows its own side, so salesSide counts only without one. The initialiser of
    // sales reads fat, which therefore has to stay declared before it.
    TContractChoice(TGnlFat* document, const QString& code, bool salesSide, TBaglantiYapi& result)
        : fat(document), customer(code), sales(fat ? fat->IsSatisTarafi() : salesSide), record(result)
    {}

    TContractAnswer Run()
    {
        const TSessionState& state = NeededSession().State();
        // Without a user interface, or from product number 2 up, nothing is asked and the document
        // and record stay as they are.
        if (state.NoUIMode || state.KorvanUrunNumarasi >= 2)
            return TContractAnswer::None;
        const std::vector<TContract> offered = ActiveContractsOf(customer);
        if (offered.empty())
            return TContractAnswer::None;
        const auto form = NewDialog<TBaglantiFrm>(offered, ConditionsApply());
        // Giving up also removes a contract chosen earlier, with the project and salesman in the
        // header.
        if (form->ShowModal() != mrOk) {
            Forget();
            return TContractAnswer::None;
        }
        // The contract may have ended while the dialog was open; the result is then empty and
        // counts as refused.
        const std::optional<TContract> contract = ActiveContract(form->Chosen().BaglantiNo);  // as it is by now
        if (contract && BaglantiLimitKontrol(*contract) && Take(*contract))
            return TContractAnswer::Taken;
        (fat ? fat->Ust.BaglantiNo : record.BaglantiNo) = 0;
        return TContractAnswer::Refused;
    }
private:
    bool ConditionsApply() const { return fat && fat->Prm.Kosul_Uygula == 'E'; }
    static void Tell(const QString& text) { ShowMessageDialog(text, mkNotice); }

    void Forget()
    {
        record = {};
        if (!fat)
            return;
        fat->Ust.BaglantiNo = 0;
        fat->Ust.BaglantiTipi = {};
        fat->Ust.Proje_Kodu.clear();
        fat->Ust.Pla_Kodu.clear();
    }

    // Of a contract that is used up only returns are taken.
    bool BaglantiLimitKontrol(const TContract& contract) const
    {
        // With a document the open amount is worked out for that document, otherwise from the
        // contract number alone. A return is a document on the side opposite to the contract's,
        // or, without a document, the purchase side. So an open amount of 250 passes, while 0
        // passes for a return and is refused for anything else; the user is told in all three
        // cases.
        const double open = fat ? BaglantiAcikTutarSthar(contract, *fat) : BaglantiAcikTutar(contract.BaglantiNo);
        const bool isReturn = fat ? !contract.OwnSide(sales) : !sales;
        const QString amount = Msg(2009, "Open amount of the contract :");
        if (open > 0)
            Tell(amount + FormatAmount(open, {.decimals = 0}));
        else if (isReturn)
            Tell("İade Girişi Yapılabilir !..");
        else
            Tell(Msg(1997, "Attention: the amount of the contract") + "\r\n" + amount
                + FormatAmount(open, {.decimals = 2}));
        return open > 0 || isReturn;
    }

    // Without accounts of its own it posts to the customer's sub-accounts, where he has them.
    bool Take(const TContract& contract)
    {
        const TSubAccounts accounts = contract.HasOwnAccounts() ? TSubAccounts() : TSubAccounts::Of(customer);
        // Tested before the record is written, so a refusal here leaves it untouched.
        if (const QString refusal = BalanceRefusal(contract, customer, accounts, sales); !refusal.isEmpty()) {
            Tell(refusal);
            return false;
        }
        // A document posts to the sub-account for invoices, a call without one to that for
        // payments. If it is empty, as with a contract that has its own accounts, the customer's
        // own code is used.
        const QString& account = fat ? accounts.Invoices : accounts.Payments;
        record = {.CariKod = account.isEmpty() ? customer : account,
            .BaglantiNo = contract.BaglantiNo,
            .ProjeKodu = contract.ProjeKodu,
            .AlisHesapKodu = contract.AlisHesapKodu,
            .BorcHesapKodu = contract.BorcHesapKodu,
            .YeniYon = contract.HasOwnAccounts(),
            .KasaAnaCariIsle = contract.KasaAnaCariIsle};
        // The record must be filled by now, because the header takes its customer code from there.
        return !fat || TakeIntoHeader(contract);
    }

    bool TakeIntoHeader(const TContract& contract)
    {
        TUstBilgiler& header = fat->Ust;
        // The card is read again only when the code changes to a sub-account. This has to come
        // before the lines below, which put the contract's price list and discount over those of
        // the card.
        if (header.Cari.Kod != record.CariKod && !CariBilgiGetir(record.CariKod, header.Cari, fat->FQuery2)) {
            Tell(Msg(5335, "The customer was not found:") + ' ' + record.CariKod);
            return false;
        }
        if (ConditionsApply()) {
            header.KosulKodu = contract.KosulKodu;
            header.KosulTarihi = contract.KosulTarihi;
        }
        header.FiyatTarihi = contract.FiyatTarihi;
        header.Cari.LISTE_FIATI = uint8_t(contract.ListeFiati);
        header.Cari.ISKONTO_ORANI = contract.IskOrani;
        header.Proje_Kodu = contract.ProjeKodu;
        header.Pla_Kodu = contract.PlasiyerKodu;
        header.BaglantiNo = contract.BaglantiNo;
        header.BaglantiTipi = TypesUnderContract(contract.OwnSide(sales));
        return true;
    }

    TGnlFat* const fat;
    const QString customer;
    const bool sales;
    TBaglantiYapi& record;
};

// Does not return: Abort leaves by an exception, so nothing after a call to this is run.
[[noreturn]] void BackToCustomer(TCustomEdit& edit)
{
    if (edit.CanFocus())
        edit.SetFocus();
    edit.SelectAll();
    Abort();
}
}

bool BaglantiSec(TGnlFat* Fat, const QString& CariKod, bool Satis, TBaglantiYapi& Yapi)
{
    return TContractChoice(Fat, CariKod, Satis, Yapi).Run() == TContractAnswer::Taken;
}

static const TSpecialParam contractStaysTyped{
    "FATURA", "FAZBAGLANTIGIR", 43101, "The number of a contract stays in the document although none"};

bool CariBaglantiKontrol(
    TCustomEdit& Edit, TGnlFat& Fat, TXQuery& q, bool FiyatTarihiKalsin, bool Atla, THataForm& Hata)
{
    if (CheckCariAltKod(q, &Hata, Edit.Text()))  // a sub-code stands for its customer, and cannot be typed itself
        BackToCustomer(Edit);
    // The header receives all that is needed here, so the record is thrown away. The true passed
    // for the sales side has no effect, as there is a document.
    TBaglantiYapi unused;
    const TContractAnswer answer = TContractChoice(&Fat, Edit.Text().trimmed(), true, unused).Run();
    // A contract without a price date of its own gets the date of the document, if the caller
    // wants one kept and does not skip it.
    if (answer == TContractAnswer::Taken && FiyatTarihiKalsin && !Atla && IsZeroDate(Fat.Ust.FiyatTarihi))
        Fat.Ust.FiyatTarihi = Fat.Ust.Tarih;
    // With the parameter on, a refused contract leaves the customer in place without an error, and
    // the check goes on to its result.
    if (answer == TContractAnswer::Refused && !contractStaysTyped.IsOn()) {
        Hata.Ekle(true, 0, 0, THataTip::htAcik, Msg(2019, "No document can be entered under this contract."));
        Edit.SetText({});
        BackToCustomer(Edit);
    }
    // For an order the result is that of the sub-code check, whatever was answered about the
    // contract.
    return Fat.IsSiparis() ? SiparisCAltKodKontrol(Edit, Fat, q, Hata) : answer == TContractAnswer::Taken;
}

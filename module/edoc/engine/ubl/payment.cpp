/*
 * Writes an invoice's PaymentTerms and PaymentMeans from values that a design holds under numbered
 * header tags. Two static helpers build the payment means and the payee's account, and the public
 * functions differ in what an empty code or account does: skip the element or raise. Nothing is
 * kept between calls.
 */
#include "module/edoc/engine/ubl/payment.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "platform/base/errors.h"

// The unnumbered names count on from 1087 to 1090, so a name put between them would move the tags
// after it.
enum TPaymentTag { ptgDueDate = 1071, ptgAccount = 1087, ptgCurrency, ptgNote, ptgMeansCode };

void BuildPaymentTermsFromDesign(UblNode invoice, const TDesignValues& design, const QString& currency)
{
    UblNode terms = invoice.make("PaymentTerms").setIfAny("Note", design.Header(1059));
    if (const QString percent = design.Header(1060); !percent.isEmpty())
        terms.set("PenaltySurchargePercent", DesignNumber(percent));
    if (const QString amount = design.Header(1061); !amount.isEmpty())
        terms.setAmount("Amount", DesignNumber(amount), currency);
    if (const QString penalty = design.Header(1062); !penalty.isEmpty())
        terms.setAmount("PenaltyAmount", DesignNumber(penalty), currency);
    if (const QString due = design.Header(1063); !due.isEmpty())
        terms.set("PaymentDueDate", DesignDate(due));
}

static UblNode AddPaymentMeans(UblNode invoice, const TDesignValues& design, const QString& code)
{
    UblNode means = invoice.add("PaymentMeans").set("PaymentMeansCode", code);
    // The text is tested first, so that DesignDate is not given an empty one; a zero date is left
    // out too.
    if (const QString due = design.Header(ptgDueDate); !due.isEmpty() && !IsZeroDate(DesignDate(due)))
        means.set("PaymentDueDate", DesignDate(due));
    return means;
}

static void SetPayeeAccount(UblNode means, const TDesignValues& design)
{
    // An account typed in groups loses its blanks: "TR12 3456" is written as "TR123456".
    means.make("PayeeFinancialAccount")
        .set("ID", design.Header(ptgAccount).remove(' '))
        .setIfAny("CurrencyCode", design.Header(ptgCurrency))
        .setIfAny("PaymentNote", design.Header(ptgNote));
}

void FillPaymentMeans(UblNode invoice, const TDesignValues& design, const QString& code)
{
    if (!code.isEmpty())
        AddPaymentMeans(invoice, design, code);
}

void FillPublicPaymentMeans(UblNode invoice, const TDesignValues& design)
{
    // Both checks come before the element is added, so raising leaves no half-filled PaymentMeans
    // behind.
    if (design.Header(ptgAccount).isEmpty())
        RaiseWarning("PaymentMeans-PayeeFinancialAccount-ID değeri geçerli iban değeri içermelidir\n"
            + Msg(31419, "The company has no bank account with an IBAN."));
    if (design.Header(ptgCurrency).isEmpty())
        RaiseWarning("PaymentMeans-PayeeFinancialAccount-CurrencyCode elemanı zorunludur ve boş değer içermemelidir");
    SetPayeeAccount(invoice.add("PaymentMeans").setIfAny("PaymentMeansCode", design.Header(ptgMeansCode)), design);
}

void FillDesignPaymentMeans(UblNode invoice, const TDesignValues& design)
{
    const QString code = design.Header(ptgMeansCode);
    if (code.isEmpty())
        return;
    const UblNode means = AddPaymentMeans(invoice, design, code);
    // Without an account the element keeps its code and any due date.
    if (!design.Header(ptgAccount).isEmpty())
        SetPayeeAccount(means, design);
}

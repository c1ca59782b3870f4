// The judges of e-documents, for tests: the tax authority's schemas and rules, and the sums, which those never look at.
// The authority's files lie beside the project, in shared/ubl; without them, or without node, their part is skipped.
//
//     TJudges judges;
//     judges.Submit("export", xml);                                    any document, or an envelope
//     judges.Submit("in lira", xml, {"IDISIRSALIYE"});                 words of findings that old code lists cause
//     CHECK(NoFindings("export", SumFindings(xml, {.payable = 2584})));
//     CHECK(judges.Verdict());                                         once, at the end: starting the rules is slow
#pragma once
#include "module/edoc/rules/model/validation.h"
#include "platform/system/files.h"
#include "platform/system/paths.h"
#include "platform/system/xml.h"
#include <QDir>
#include <QProcess>
#include <QStandardPaths>
#include <QTemporaryDir>
#include <cstdio>

// The smallest style sheet that a company may call its own.
inline const QByteArray OwnSheet = "<x:transform version='1.0' xmlns:x='http://www.w3.org/1999/XSL/Transform'/>";

// With a trailing separator; empty when the material is not there.
inline QString AuthorityFolder()
{
    const QString folder = QDir(SuiteFolder() + "/../../shared/ubl").canonicalPath();
    return folder.isEmpty() ? folder : folder + '/';
}

inline bool NoFindings(const QString& name, const QStringList& findings)
{
    for (const QString& finding : findings)
        std::printf("%s: %s\n", qUtf8Printable(name), qUtf8Printable(finding));
    return findings.isEmpty();
}

// Of a document, or of an envelope's package and every document in it.
inline QStringList AuthoritySchemaFindings(const XmlElement& root)
{
    const auto judge = [](const QString& file, const XmlElement& element) {
        static std::map<QString, XmlSchema> schemas;
        const auto findings = schemas.try_emplace(file, AuthorityFolder() + file).first->second.findings(element);
        return QStringList(findings.begin(), findings.end());
    };
    if (root.name() != "StandardBusinessDocument")
        return judge(QString("ubl-tr-1.2-gib/xsdrt/maindoc/UBL-%1-2.1.xsd").arg(root.name().data()), root);
    if (!root.find("Package"))
        return {"the envelope has no package"};
    QStringList findings = judge("envelope-Package_1_2.xsd", root.find("Package"));
    for (const XmlElement& elements : root.find("Package").children())
        for (const XmlElement& document : elements.find("ElementList").children())
            findings += AuthoritySchemaFindings(document);
    return findings;
}

class TJudges {
public:
    static bool HaveRules()
    {
        return !AuthorityFolder().isEmpty() && !QStandardPaths::findExecutable("node").isEmpty()
            && QDir(Packages() + "/saxon-js").exists();
    }

    // Every one of the known findings must come, and no other.
    void Submit(const QString& name, const QByteArray& xml, const QStringList& known = {})
    {
        const XmlDocument document(xml);
        TCase& added = cases.emplace_back(name, known);
        added.isArchive = document.root().find("ProfileID").text().startsWith("EARSIV");
        if (document.root().name() != "StandardBusinessDocument")
            added.findings = UblFindings(UblNode::FromXml(document.root()));
        if (!AuthorityFolder().isEmpty())
            added.findings += AuthoritySchemaFindings(document.root());
        WriteWholeFile(folder.filePath(QString::number(cases.size() - 1)), xml);
    }

    // Prints the findings; true when there are none.
    bool Verdict()
    {
        if (HaveRules()) {
            RunRules("efatura", false);
            RunRules("earchive", true);
        } else
            std::printf("skipped: the authority's %s\n", AuthorityFolder().isEmpty() ? "schemas and rules" : "rules");
        bool clean = true;
        for (TCase& each : std::exchange(cases, {})) {
            for (const QString& words : each.known) {
                const auto isKnown = [&](const QString& finding) { return finding.contains(words); };
                if (each.findings.removeIf(isKnown) == 0 && HaveRules())
                    each.findings << "a known finding did not come: " + words;
            }
            clean &= NoFindings(each.name, each.findings);
        }
        return clean;
    }

private:
    struct TCase {
        QString name;
        QStringList known, findings;
        bool isArchive = false;
    };
    static QString Packages() { return GetProgramDir() + "judges/node_modules"; }

    // The program ends with 0 whatever it finds. It prints "== FILE broken COUNT ...", then the first findings.
    void RunRules(const QString& rules, bool ofArchive)
    {
        QStringList files;
        for (size_t i = 0; i < cases.size(); i++)
            if (cases[i].isArchive == ofArchive)
                files << folder.filePath(QString::number(i));
        if (files.isEmpty())
            return;
        QProcess node;
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        environment.insert("NODE_PATH", Packages());
        node.setProcessEnvironment(environment);
        node.setWorkingDirectory(AuthorityFolder() + "rules");
        node.start("node", QStringList{"fast.js", rules + ".sef.json"} + files);
        node.waitForFinished(-1);

        const QStringList reports = QString('\n' + node.readAllStandardOutput()).split("\n== ").mid(1);
        if (reports.size() != files.size())
            throw std::runtime_error("the rules did not run: " + node.readAllStandardError().right(2000).toStdString());
        for (const QString& report : reports) {
            QStringList lines = report.split('\n', Qt::SkipEmptyParts);
            const QStringList head = lines.takeFirst().split(' ');
            if (head[2].toInt() > lines.size())
                lines << "and more: " + head[2] + " in all";
            cases.at(head[0].toUInt()).findings += lines;
        }
    }

    const QTemporaryDir folder;
    std::vector<TCase> cases;
};

struct TStatedSums {
    std::optional<double> payable;  // the total of the saved document
    // Where a document departs from the plain sums on purpose: the rule, as its finding names it, and by how much the
    // written figure lies above the computed one. {{"PayableAmount", -360}, {"line 2 amount", 12.5}}
    std::map<QString, double> departures;
    double typedVat = 0;  // over the calculated one: one of the rates has it
};

// The sums of an invoice, from its XML alone.
class TSumJudge {
public:
    TSumJudge(const QByteArray& xml, const TStatedSums& stated) : stated(stated)
    {
        const UblNode invoice = UblNode::FromXml(xml);
        const std::vector<UblNode> lines = invoice.all("InvoiceLine");
        for (size_t i = 0; i < lines.size(); i++)
            JudgeLine(QString("line %1 ").arg(i + 1), lines[i]);
        Expect("LineCountNumeric", invoice.number("LineCountNumeric"), double(lines.size()));
        JudgeTaxes({}, invoice);
        JudgeVatOfLines(invoice, double(lines.size()));
        JudgeTotals(invoice, double(lines.size()));
        for (const auto& [rule, difference] : this->stated.departures)
            findings << "no such rule: " + rule;
    }
    QStringList findings;

private:
    static constexpr double Cent = 0.01;

    static double SumOf(const UblNode& parent, UblPath path)
    {
        double sum = 0;
        for (const UblNode& amount : parent.all(path))
            sum += amount.number();
        return sum;
    }

    void Expect(const QString& rule, double written, double computed, double tolerance = 0)
    {
        if (const auto departure = stated.departures.extract(rule))
            computed += departure.mapped();
        if (std::abs(written - computed) > tolerance + 1e-5)
            findings
                << QString("%1: written %2, computed %3").arg(rule).arg(written, 0, 'f', 2).arg(computed, 0, 'f', 4);
    }

    void JudgeLine(const QString& line, const UblNode& node)
    {
        double amount = node.number("InvoicedQuantity") * node.number("Price/PriceAmount");
        for (const UblNode& entry : node.all("AllowanceCharge"))
            if (!entry.flag("ChargeIndicator"))
                amount -= entry.number("Amount");
        Expect(line + "amount", node.number("LineExtensionAmount"), amount, Cent);
        JudgeTaxes(line, node);
    }

    void JudgeTaxes(const QString& place, const UblNode& parent)
    {
        for (const char* kind : {"TaxTotal", "WithholdingTaxTotal"})
            for (const UblNode& total : parent.all(kind)) {
                for (const UblNode& subtotal : total.all("TaxSubtotal"))
                    JudgeSubtotal(place, subtotal);
                // A total of taxes stands with its withholding deducted, or without.
                const double written = total.number("TaxAmount"), sum = SumOf(total, "TaxSubtotal/TaxAmount");
                const double net = sum - SumOf(parent, "WithholdingTaxTotal/TaxAmount");
                const bool isNet = total.name() == "TaxTotal" && std::abs(written - net) < Cent / 2;
                Expect(place + kind, written, isNet ? net : sum);
            }
    }

    // "tax 0015 at 20"
    void JudgeSubtotal(const QString& place, const UblNode& subtotal)
    {
        if (!subtotal.find("TaxableAmount") || !subtotal.find("Percent"))
            return;
        const QString code = subtotal.text("TaxCategory/TaxScheme/TaxTypeCode");
        const double base = subtotal.number("TaxableAmount");
        // The special tax may be an amount for each piece: its share of the price has two decimals.
        const double tolerance = code == "0015" ? std::abs(stated.typedVat) : std::abs(base) * 0.00005;
        Expect(place + "tax " + code + " at " + subtotal.text("Percent"), subtotal.number("TaxAmount"),
            base * subtotal.number("Percent") / 100, Cent + tolerance);
    }

    // What the lines tell of a rate makes up what the invoice tells of it. VAT that is told and not owed counts for
    // none.
    void JudgeVatOfLines(const UblNode& invoice, double lineCount)
    {
        const auto isVat = [](const UblNode& subtotal) {
            return subtotal.text("TaxCategory/TaxScheme/TaxTypeCode") == "0015" && subtotal.find("TaxableAmount");
        };
        for (const UblNode& whole : invoice.all("TaxTotal/TaxSubtotal")) {
            if (!isVat(whole))
                continue;
            double base = 0, tax = 0;
            for (const UblNode& part : invoice.all("InvoiceLine/TaxTotal/TaxSubtotal")) {
                const bool owed = part.number("CalculationSequenceNumeric") >= 0;
                if (!isVat(part) || (owed ? part.number("Percent") : 0) != whole.number("Percent"))
                    continue;
                base += part.number("TaxableAmount");
                tax += owed ? part.number("TaxAmount") : 0;
            }
            const QString rate = " of the lines at " + whole.text("Percent");
            Expect("VAT base" + rate, whole.number("TaxableAmount"), base, Cent * lineCount);
            Expect("VAT" + rate, whole.number("TaxAmount"), tax, Cent * lineCount + std::abs(stated.typedVat));
        }
    }

    void JudgeTotals(const UblNode& invoice, double lineCount)
    {
        const UblNode total = invoice.find("LegalMonetaryTotal");
        const double exclusive = total.number("TaxExclusiveAmount"), inclusive = total.number("TaxInclusiveAmount");
        const double payable = total.number("PayableAmount"), charges = total.number("ChargeTotalAmount");
        Expect(
            "sum of lines", exclusive - charges, SumOf(invoice, "InvoiceLine/LineExtensionAmount"), Cent * lineCount);
        Expect("TaxExclusiveAmount", exclusive,
            total.number("LineExtensionAmount") - total.number("AllowanceTotalAmount") + charges);
        Expect("TaxInclusiveAmount", inclusive, exclusive + SumOf(invoice, "TaxTotal/TaxSubtotal/TaxAmount"));
        Expect("PayableAmount", payable,
            inclusive - SumOf(invoice, "WithholdingTaxTotal/TaxAmount") + total.number("PayableRoundingAmount"));
        if (stated.payable)
            Expect("saved total", payable, *stated.payable);
    }

    TStatedSums stated;
};

inline QStringList SumFindings(const QByteArray& xml, const TStatedSums& stated = {})
{
    return TSumJudge(xml, stated).findings;
}

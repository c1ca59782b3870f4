// Small scripts and what they give, by subject. An error is written "!number", with "@line:column" where that matters.
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include "platform/script/host.h"
#include <random>
#include <thread>

// One script and the text it must give. In a table of statements '|' stands for a line end, and
// the result is read from the variable r.
struct Case {
    const char *script, *expected;
};

// Runs one case in a host of its own, so that no variable or random number carries over from
// another. Only EScriptError becomes a text; anything else thrown ends the test program.
static QString Outcome(const QString& text, bool isExpression, bool withPlace = false)
{
    TScriptHost host;
    host.Locale = TScriptLocale::Find("en-us");
    try {
        if (!isExpression)
            host.ExecuteStatement(QString(text).replace('|', '\n'));
        // The & turns the result into text, Null too, which ToText alone would refuse. An r left
        // unset reads as Empty.
        return host.Eval("\"\" & (" + (isExpression ? text : "r") + ')').ToText();
    } catch (const EScriptError& error) {
        const QString place = QString("@%1:%2").arg(error.Place.Line).arg(error.Place.Column);
        return '!' + QString::number(error.Number) + (withPlace ? place : "");
    }
}

// Prints and counts each mismatch and goes on. An '@' in the expected text asks for the place of
// the error as well.
static void Expect(std::span<const Case> cases, bool areExpressions)
{
    for (const auto& [script, expected] : cases)
        if (const QString found = Outcome(script, areExpressions, QString(expected).contains('@')); found != expected)
            std::printf("%s\n    gives %s instead of %s\n", script, qPrintable(found), expected), failures++;
}

static const Case Operators[] = {{"1 + 2 * 3 ^ 2", "19"}, {"-2 ^ 2", "4"}, {"2 ^ -1", "0.5"}, {"7 \\ 2 * 2", "1"},
    {"-7 Mod 3", "-1"}, {"19 Mod 6.7", "5"}, {"1 + 1 & 1 + 1", "22"}, {"1 = 1 And Not 2 = 3", "True"},
    {"12 And 10", "8"}, {"Not 0", "-1"}, {"True Imp False", "False"}, {"10 Eqv 8", "-3"}, {"\"1\" + \"2\"", "12"},
    {"\"1\" + 2", "3"}, {"\"a\" + 2", "!13"}, {"1 / 0", "!11"}, {"0 / 0", "!6"}, {"1 Mod 0", "!11"},
    {"(-8) ^ 0.5", "!5"}, {"1e308 * 10", "!6"},
    {"TypeName(32767 + 1) & TypeName(2147483647 + 1) & TypeName(CByte(200) + CByte(50))", "LongDoubleByte"},
    {"TypeName(CSng(1) + 1) & TypeName(CSng(1) + CLng(1)) & TypeName(4 / 2)", "SingleDoubleDouble"},
    {"TypeName(CCur(1) + 0.5) & TypeName(CCur(1) * 2) & TypeName(Empty + Empty)", "CurrencyCurrencyInteger"},
    {"CCur(0.1) + CCur(0.2) = CCur(0.3)", "True"}, {"CCur(\"922337203685477.5807\")", "922337203685477.5807"},
    {"CCur(\"922337203685477.5807\") + 1", "!6"}, {"CCur(0.0005) * CCur(0.5)", "0.0002"},
    {"IsNull(Null + 1) & IsNull(Null & Null) & IsNull(Null = Null) & (Null & \"a\")", "TrueTrueTruea"},
    {"(Null And False) & (Null Or True) & IsNull(Null And True) & (False Imp Null)", "FalseTrueTrueTrue"},
    {"(Empty = 0) & (Empty = \"\") & (\"a\" < \"B\")", "TrueTrueFalse"}, {"CStr(5) = 5", "True"},
    {"CStr(5) > CInt(9)", "True"}, {"CStr(\"x\") = 5", "!13"}, {"#1/31/2024# + 1", "2/1/2024"},
    {"TypeName(#3/1/2024# - #2/1/2024#) & (#3/1/2024# - #2/1/2024#)", "Double29"},
    {"&HFFFF & \" \" & &HFFFF& & \" \" & &O17", "-1 65535 15"}, {"Nothing Is Nothing", "True"},
    {"1 Is Nothing", "!424"}, {"1 / 3", "0.333333333333333"},
    {"1e15 & \" \" & .00001 & \" \" & CSng(1 / 3)", "1E+15 1E-05 0.3333333"}, {"\"a\"\"b\"", "a\"b"}};

// Conversions take halves to the even neighbour and FormatNumber away from zero: CLng(2.5) is 2,
// FormatNumber(2.5, 0) is 3. RGB caps a part at 255: 1 + 2 * 256 + 255 * 65536 = 16712193.
// DateDiff counts borders crossed: Saturday to Sunday is one "ww" but no full "w". Before day zero
// the time counts away from it, so 6:00 on the day before is -1.25.
static const Case Functions[] = {{"CInt(0.5) & CInt(1.5) & CLng(2.5) & CInt(\"-2.5\")", "022-2"}, {"CInt(32768)", "!6"},
    {"CInt(Null)", "!94"}, {"CInt(\"\")", "!13"}, {"CDbl(\"1,234.5\") + CDbl(\"&H10\")", "1250.5"},
    {"Round(2.5) & Round(3.5) & \" \" & Round(1.125, 2) & \" \" & Round(CCur(1.135), 2)", "24 1.12 1.14"},
    {"Int(-8.4) & Fix(-8.4) & Int(CCur(-8.4)) & Abs(-3) & Sgn(-2)", "-9-8-93-1"}, {"Sqr(-1)", "!5"},
    {"Hex(-1) & \" \" & Hex(459) & \" \" & Oct(8) & \" \" & RGB(1, 2, 300)", "FFFF 1CB 10 16712193"},
    {"Rnd & \" \" & Rnd(0)", "0.7055475 0.7055475"}, {"CBool(\"true\") & CBool(0) & CByte(True)", "TrueFalse255"},
    {"FormatNumber(1234567.005) & \" \" & FormatNumber(-0.5, 1, False, True)", "1,234,567.01 (.5)"},
    {"FormatNumber(999.995, 2, , , False) & \" \" & FormatNumber(-0.001) & \" \" & FormatNumber(2.5, 0)",
        "1000.00 0.00 3"},
    {"FormatPercent(2 / 32) & \" \" & FormatCurrency(CCur(1000))", "6.25% $1,000.00"},
    {"IsNumeric(\"1e3\") & IsNumeric(\"\") & IsNumeric(Empty) & IsNumeric(Now) & IsNumeric(\"1x\")",
        "TrueFalseTrueFalseFalse"},
    {"VarType(Array()) & \" \" & UBound(Array()) & TypeName(Nothing) & VarType(CreateObject(\"Scripting.Dictionary\"))",
        "8204 -1Nothing9"},
    {"Mid(\"abcdef\", 2, 3) & Left(\"ab\", 5) & Right(\"abc\", 1) & Mid(\"a\", 9) & Len(123)", "bcdabc3"},
    {"Mid(\"a\", 0)", "!5"}, {"IsNull(Len(Null)) & IsNull(UCase(Null)) & IsNull(InStr(Null, \"a\"))", "TrueTrueTrue"},
    {"InStr(4, \"XXpXXpXXPXXP\", \"P\", 1) & InStr(\"XXpXXpXXPXXP\", \"P\") & InStr(\"\", \"\") & InStr(2, \"ab\", "
     "\"\")",
        "6902"},
    {"InStrRev(\"XXpXXpXXPXXP\", \"P\", 10, 0) & InStrRev(\"XXpXXpXXPXXP\", \"P\", -1, 1) & InStrRev(\"XXpXXpXXPXXP\", "
     "\"P\", 8)",
        "9120"},
    {"Replace(\"XXpXXPXXp\", \"p\", \"Y\") & \" \" & Replace(\"XXpXXPXXp\", \"p\", \"Y\", 3, -1, 1)",
        "XXYXXPXXY YXXYXXY"},
    {"Replace(\"aaa\", \"a\", \"b\", 1, 2) & Replace(\"a\", \"\", \"b\")", "bbaa"},
    {"Join(Split(\"a,b,,c\", \",\"), \"-\") & Split(\"a b c\", \" \", 2)(1) & UBound(Split(\"\"))", "a-b--cb c-1"},
    {"Join(Filter(Array(\"Sunday\", \"Monday\"), \"Mon\", False))", "Sunday"},
    {"\"[\" & Trim(\" a \" & vbTab) & \"]\" & String(2, 42) & StrReverse(\"ab\") & StrComp(\"ABCD\", \"abcd\", 1)",
        "[a \t]**ba0"},
    {"Asc(\"Ş\") & Chr(240) & AscW(\"Ş\") & ChrW(8378) & Chr(128) & Chr(159) & LenB(\"ab\")", "222ğ350₺€Ÿ4"},
    {"Escape(\"a ş\") & Unescape(\"%41%u015F%zz\")", "a%20%u015FAş%zz"}, {"Len(1, 2)", "!450"},
    {"DateAdd(\"m\", 1, \"31-Jan-95\") & \" \" & DateAdd(\"h\", -1, #1/1/2000#)", "2/28/1995 12/31/1999 11:00:00 PM"},
    {"DateDiff(\"yyyy\", #12/31/2023#, #1/1/2024#) & DateDiff(\"ww\", #1/6/2024#, #1/7/2024#) & DateDiff(\"w\", "
     "#1/6/2024#, #1/7/2024#)",
        "110"},
    {"DateDiff(\"n\", #10:00:59#, #10:01:00#) & \" \" & DateDiff(\"d\", #3/1/2024#, #2/1/2024#)", "1 -29"},
    {"DatePart(\"ww\", #1/1/2021#, vbMonday, vbFirstFourDays) & DatePart(\"q\", #4/1/2021#) & Weekday(#10/19/1962#)",
        "5326"},
    {"DateSerial(1990 - 10, 8 - 2, 1 - 1) & \" \" & TimeSerial(12 - 6, -15, 0)", "5/31/1980 5:45:00 AM"},
    {"CDbl(#12/29/1899 6:00#) & \" \" & CDate(0) & \" \" & CDate(2.5)", "-1.25 12:00:00 AM 1/1/1900 12:00:00 PM"},
    {"IsDate(\"2/30/2024\") & IsDate(\"October 19, 1962\") & IsDate(\"2024-02-29 4:35 pm\") & IsDate(\"5\")",
        "FalseTrueTrueFalse"},
    {"MonthName(10, True) & WeekdayName(6) & FormatDateTime(#1/2/2024 15:04#, vbShortTime)", "OctFriday15:04"},
    {"CreateObject(\"Scripting.FileSystemObject\")", "!429"}, {"MsgBox(1)", "!70"}};

// In s & F & s the first s is read before F changes it, which gives "abx". S(x) passes a copy,
// while Call S(x) and S x pass the variable, so x gets two 1s. An array is copied on assignment,
// so a(0) = a makes no circle. A constant is known before its own line runs. A variable that
// Execute creates inside a Sub stays local to it.
static const Case Statements[] = {{"For i = 10 To 1 Step -3 : r = r & i : Next : r = r & i", "10741-2"},
    {"For i = 1 To 3|For Each j In Array(1, 2)|If j = 2 Then Exit For|r = r & i & j|Next|Next", "112131"},
    {"Do|i = i + 1|While True|If i = 2 Then Exit Do Else i = i + 1|Wend|Loop|r = i", "2"},
    {"Do : r = r & \"a\" : Loop While False : Do Until r = \"aaa\" : r = r & \"a\" : Loop", "aaa"},
    {"If 0 Then r = 1 : r = 2 Else r = 3 : r = r & 4", "34"},
    {"If Null Then|r = 1|ElseIf 1 Then r = 2|Else|r = 3|End If", "2"},
    {"Select Case \"2\"|Case 1 : r = 1|Case 3, 2|r = 2|Case Else r = 3|End Select", "2"},
    {"r = 1 + _|  2 ' three|Rem r = 4|[a b] = r : r = [A B]", "3"}, {"r = N : Const N = -5", "-5"},
    {"Const N = 1 : N = 2", "!501"}, {"Dim I : i = 1 : ı = 2 : r = I", "1"},
    {"Option Explicit|Dim r|  x = 1", "!500@3:3"},
    {"Dim a(1, 2) : a(1, 2) = 5 : b = a : b(1, 2) = 6 : r = a(1, 2) & b(1, 2) & UBound(a, 2)", "562"},
    {"ReDim a(1, 0) : a(1, 0) = 7 : ReDim Preserve a(1, 3) : r = a(1, 0) & UBound(a, 2)", "73"},
    {"ReDim a(1, 0) : ReDim Preserve a(2, 0)", "!9"}, {"Dim a(1) : ReDim a(2)", "!10"},
    {"Dim a() : r = UBound(a)", "!9"}, {"Dim a(1) : a(0) = 1 : Erase a : r = UBound(a) & IsEmpty(a(0))", "1True"},
    {"Dim a(1) : a(2) = 0", "!9"}, {"a = Array(Array(1)) : b = a : a(0)(0) = 2 : r = a(0)(0) & b(0)(0)", "21"},
    {"a = Array(1) : a(0) = a : r = a(0)(0)", "1"},
    {"Sub S(a, ByVal b, c) : a = 1 : b = 1 : c = 1 : End Sub|S x, y, (z) : r = x & y & z & \".\"", "1."},
    {"Sub S(a) : a = a & 1 : End Sub|S(x) : Call S(x) : S x : v = Array(\"v\") : S v(0) : r = x & v(0)", "11v1"},
    {"Sub S(a, b) : r = a * b : End Sub|Dim r : S (1 + 1) * 2, 3", "12"}, {"Sub S(a, b) : End Sub|S(1, 2)", "!1044"},
    {"Sub S(a) : ReDim v(0) : a = 1 : End Sub|v = Array(1, 2) : S v(1) : r = UBound(v)", "0"},
    {"Function F(n)|F = 1|If n > 1 Then F = F * n * F(n - 1)|End Function|r = F(10)", "3628800"},
    {"Sub S : own = 1 : shared = 2 : End Sub|shared = 0 : S : r = own & shared", "2"}, {"Nowhere 1", "!13"},
    {"Function Len(x) : Len = 0 : End Function : r = Len(\"abc\")", "0"},
    {"Dim s : s = \"a\" : Function F : s = \"x\" : F = \"b\" : End Function : t = s : s = s & F & s : r = s & t",
        "abxa"},
    {"Sub S : Dim a : a = 2 : Execute \"b = a * 2 : a = 0\" : r = a & b & Eval(\"b = 4\") : End Sub : r = 0 : S : r = "
     "r & b",
        "04True"},
    {"ExecuteGlobal \"Function F(x) : F = x + 1 : End Function\" : Set g = GetRef(\"F\") : r = g(1)", "2"},
    {"SetLocale \"tr\" : r = 1.5 & \" \" & CDbl(\"1.234,5\") & \" \" & CDate(\"01.02.2024\") & \" \" & MonthName(2) : "
     "SetLocale 0",
        "1,5 1234,5 01.02.2024 Şubat"}};

static const Case Errors[] = {
    {"On Error Resume Next|x = 1 / 0|r = Err.Number & Err.Description|Err.Clear|r = r & Err", "11Division by zero0"},
    {"Sub S : Err.Raise 1000, \"me\", \"why\" : r = \"never\" : End Sub|r = 0 : On Error Resume Next|S|r = r & "
     "Err.Source & Err.Description",
        "0mewhy"},
    {"Sub S : On Error Resume Next : End Sub|S|x = 1 / 0", "!11@3:1"},
    {"On Error Resume Next|If 1 / 0 Then r = 1 Else r = 2", "1"},
    {"On Error Resume Next : x = 1 / 0 : On Error GoTo 0 : r = Err.Number", "0"},
    {"Sub S|  x = y.z|End Sub|S", "!424@2:3"}, {"x = 1|If x Then|y = (1", "!1006@3:7"}, {"If x Then|y = 1", "!1014"},
    {"x = \"a", "!1033@1:5"}, {"Exit For", "!1039"}, {"Dim a, a", "!1041"}, {"x = 1 2", "!1025"}, {"Next", "!1024"},
    {"Dim end", "!1010"}, {"x = 1 ? 2", "!1032"}, {"Sub S : S : End Sub : S", "!28"},
    {"s = \"Execute s\" : Execute s", "!28"}, {"ReDim a(99999, 99999)", "!7"},
    {"s = Space(60000000) : s = s & s", "!7"}};

// In the first case Class_Initialize sets V = 1, so n is 2; V = 4 makes it 8, and Items(1) and the
// type name complete "285C". "1a2s3" pins down when Class_Terminate runs: at the last release and
// not the first, and for a local object as its Sub ends. Reading a missing Dictionary key adds it,
// and 1.0 finds the key 1 while "1" is another.
static const Case Objects[] = {
    {"Class C|Private n|Public Items(1)|Property Let V(x) : n = x * 2 : End Property|"
     "Public Default Property Get V : V = n : End Property|Private Sub Class_Initialize : V = 1 : End Sub|End Class|"
     "Set c1 = New C : r = c1 : c1.V = 4 : c1.Items(1) = 5 : r = r & c1.v & c1.Items(1) & TypeName(c1)",
        "285C"},
    {"Class C : Private n : End Class : Set o = New C : o.n = 1", "!438"}, {"Class C : End Class : x = New C", "!438"},
    {"Set x = 1", "!424"}, {"Set x = New Unknown", "!506"}, {"For Each x In 5 : Next", "!451"},
    {"Dim r|Class C : Public Name : Sub Class_Terminate : r = r & Name : End Sub : End Class|"
     "Sub S : Set o = New C : o.Name = \"s\" : End Sub|Set a = New C : a.Name = \"a\" : Set b = a|"
     "Set a = Nothing : r = r & 1 : Set b = Nothing : r = r & 2 : S : r = r & 3",
        "1a2s3"},
    {"Class C|Private o|Property Set P(x) : Set o = x : End Property|Property Get P : Set P = o : End Property|"
     "Function Self : Set Self = Me : End Function|End Class|With New C|Set .P = "
     "CreateObject(\"Scripting.Dictionary\")|"
     ".P(\"k\") = 1|.P.Add 2, .P(\"k\")|r = .Self.P.Count & .Self().P(2)|End With",
        "21"},
    {"Class C : Public Default Function F : Set F = Me : End Function : End Class : x = New C", "!28"},
    {"Class N : Public Other : End Class|Set a = Nothing|For i = 1 To 100000 : Set b = New N : Set b.Other = a : Set a "
     "= b : Next|"
     "Set b = Nothing : Set a = Nothing : Set a = New N : Set a.Other = a : r = 1",
        "1"},
    {"Set d = CreateObject(\"Scripting.Dictionary\") : d.CompareMode = 1 : d(\"b\") = 1 : d.Add 1, 2 : d(\"B\") = "
     "d(\"b\") + 1|"
     "x = d(\"1\") : d.Key(1.0) = \"c\" : d.Remove \"1\" : For Each k In d : r = r & k & d(k) : Next : r = r & "
     "d.Keys()(1) & d.Items(0)",
        "b2c2c2"},
    {"Set d = CreateObject(\"Scripting.Dictionary\") : d.Add 1, 1 : d.Add 1, 2", "!457"},
    {"Set e = New RegExp : e.Pattern = \"(\\w+)=(\\d)?\" : e.Global = True|For Each m In e.Execute(\"a=1 b=\")|"
     "r = r & m.FirstIndex & m & m.SubMatches(0) & IsEmpty(m.SubMatches(1)) : Next|r = r & e.Replace(\"a=1\", "
     "\"$2$$$1$3\")",
        "0a=1aFalse4b=bTrue1$a$3"},
    {"Set e = New RegExp : e.Pattern = \"\\u015F\" : e.IgnoreCase = True : r = e.Test(\"Ş\") : e.Pattern = \"(\" : "
     "e.Test \"\"",
        "!5017"}};

// An object of the program that owns the very host it is added to. Its members are plain C++
// functions whose arguments are converted on the way. Close destroys the host, even in the middle
// of a script that it runs.
class TBasket : public TScriptObject {
public:
    std::unique_ptr<TScriptHost> host = std::make_unique<TScriptHost>();
    double quantity = 0;
    const TScriptMembers& Members() const override
    {
        static const TScriptMembers members("Basket",
            {{"Quantity", [](TBasket& b) { return b.quantity; }, [](TBasket& b, double value) { b.quantity = value; }},
                {"Take",
                    [](TBasket& b, TScriptValue& taken, std::optional<int> times) {
                        taken = b.quantity * times.value_or(1);
                    }},
                {"Fail", [] { RaiseWarning("no"); }}, {"GiveUp", [] { Abort(); }},
                {"Close", [](TBasket& b) { b.host.reset(); }}});
        return members;
    }
};

// The steps build on each other: x, Twice and KeepRunning stay in the host for later lines, and
// nothing may use host after Close.
static void ObjectsOfTheProgram()
{
    auto* basket = new TBasket;
    const TScriptValue held(basket);
    TScriptHost& host = *basket->host;
    int made = 0;
    // With true, the script may leave out the prefix, as it does for Quantity, Fail and Close
    // below.
    host.AddObject("Basket", held, true);
    host.AddObjectMaker("Lazy", [&] { return ++made; });
    // The host keeps its default locale, where the comma is the decimal sign: 2.5 times 2 is 5.
    host.ExecuteStatement("Quantity = \"2,5\" : Basket.Take x, 2\nSub Twice(n) : n = n * 2 : End Sub");
    // The maker runs at the first use and only once: 1 + 1 = 2, where a second call would give 1 +
    // 2 = 3.
    CHECK(host.Eval("x").ToDouble() == 5 && made == 0 && host.Eval("Lazy + Lazy").ToInt() == 2);
    TScriptValue args[] = {4};
    host.Run("twice", args);
    CHECK(args[0].ToInt() == 8 && host.CodeObject().ToObject().Call("X").ToInt() == 5);
    host.ExecuteStatement("On Error Resume Next : Fail : why = Err.Description");
    CHECK(host.Eval("why").ToText() == "no");
    // Neither an abort nor a stop may be swallowed by On Error Resume Next; both must reach the
    // program.
    CHECK_RAISES(EAbort, host.ExecuteStatement("On Error Resume Next : GiveUp"));
    int asked = 0;
    // The third question is answered with no, and that ends the endless loop.
    host.KeepRunning = [&](auto) { return ++asked < 3; };
    CHECK_RAISES(EScriptStopped, host.ExecuteStatement("On Error Resume Next : Do : Loop"));
    // Outlives the host: the call at the end must raise an error and not reach into the freed
    // host.
    const TScriptValue later = host.Eval("GetRef(\"Twice\")");
    host.ExecuteStatement("Close : Quantity = 7");  // it ends although its host is gone
    CHECK(basket->quantity == 7);
    CHECK_RAISES(EScriptError, later.ToObject().Call({}, {1}));
}

// Runs one compiled script in four hosts at once, which works only if running never writes to it.
// Mixed-up state would show in s: thread 2 must give "x2" 2000 times.
static void SharedBetweenThreads()
{
    const TCompiledScript script = CompileScript("For i = 1 To 2000 : s = s & \"x\" & n : Next");
    // Declared after script, so the threads are joined before the script they refer to is
    // destroyed.
    std::vector<std::jthread> threads;
    for (int n = 0; n < 4; n++)
        threads.emplace_back([&script, n] {
            TScriptHost host;
            host.AddObject("n", n);
            host.Execute(script);
            CHECK(host.Eval("s").ToText() == QString("x%1").arg(n).repeated(2000));
        });
}

// Whatever the text, the outcome is a result or an error of the script.
static void DamagedScripts()
{
    // Nesting of 9999 levels must end as error 1001, not as a stack overflow.
    for (const QString& deep : {"r = " + QString("(").repeated(9999), "r = 1" + QString("+1").repeated(9999),
             QString("If 1 Then\n").repeated(9999), "r = " + QString("-").repeated(9999),
             "a" + QString(".b").repeated(9999)})
        CHECK(Outcome(deep, false) == "!1001");
    // Scripts to take words from; functions are expressions and get an r = in front. The chain of
    // 100000 objects is left out, or the rounds below would run it again and again.
    std::vector<QString> whole;
    for (const auto& cases :
        {std::span<const Case>(Statements), std::span<const Case>(Objects), std::span<const Case>(Functions)})
        for (const Case& one : cases)
            if (!QString(one.script).contains("100000"))
                whole.push_back((cases.data() == Functions ? "r = " : "") + QString(one.script).replace('|', '\n'));
    // A fixed seed gives the same scripts in every run, so a failure can be repeated.
    std::mt19937 dice(1);
    for (int round = 0; round < 5000; round++) {
        QStringList words = whole[dice() % whole.size()].split(' ');
        const QStringList others = whole[dice() % whole.size()].split(' ');
        // One word gives way to a word of another script. split returns at least one part, so
        // neither remainder divides by zero.
        words[dice() % size_t(words.size())] = others[dice() % size_t(others.size())];
        TScriptHost host;
        int asked = 0;
        host.KeepRunning = [&](auto) { return ++asked < 3; };
        try {
            // With errors skipped in every other round, the statements after the first failure run
            // too. Only the two expected kinds are caught below; others escape and end the
            // program.
            host.ExecuteStatement((round % 2 ? "On Error Resume Next\n" : "") + words.join(' '));
        } catch (const EScriptError&) {
        } catch (const EScriptStopped&) {
        }
    }
}

// The flag tells Expect whether a table holds expressions or statements. The exit status is the
// number of failures, zero if all went well.
int main()
{
    Expect(Operators, true);
    Expect(Functions, true);
    Expect(Statements, false);
    Expect(Errors, false);
    Expect(Objects, false);
    ObjectsOfTheProgram();
    SharedBetweenThreads();
    DamagedScripts();
    return failures;
}

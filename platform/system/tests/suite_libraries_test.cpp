// Exports of sibling libraries, and errors that cross a library's border.
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include "platform/system/suite_libraries.h"

static int Twice(int value) { return 2 * value; }

template <class Error> static std::string Crossed(const Error& error)
{
    try {
        try {
            throw error;
        } catch (...) {
            HandleGenelDLLException("Kargo.dll");
        }
    } catch (const Error& again) {
        return again.what();
    }
}

int main()
{
    RegisterExport("Kargo.dll", "Twice", Twice);
    auto* found = GetModuleDLLProc<int(int)>("KARGO.DLL", "twice");
    CHECK(found && found(21) == 42);
    CHECK(!GetModuleDLLProc<int(int)>("Kargo.dll", "Thrice") && !GetModuleDLLProc<int(int)>("Yok.dll", "Twice"));
    CHECK(HasSuiteLibrary("kargo.dll") && !HasSuiteLibrary("Yok.dll"));
    CHECK_RAISES(std::logic_error, GetModuleDLLProc<void()>("Kargo.dll", "Twice"));

    CHECK(Crossed(EKorvanWarning("Stok yok")) == "Stok yok\nDLLName=Kargo.dll");
    CHECK(Crossed(std::runtime_error("x")) == "x\nDLLName=Kargo.dll");
    CHECK(Crossed(EAbort()) == std::string(EAbort().what()));
    return failures;
}

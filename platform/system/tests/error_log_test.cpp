// What must never stand in a log or on the screen.
#include "platform/base/check.h"
#include "platform/system/error_log.h"

int main()
{
    const struct {
        const char *text, *expected;
    } cases[] = {
        {"host=/x password=gizli1 user=a", "host=/x password=*** user=a"},
        {"PASSWORD = 'iki \\' söz' dbname=k", "PASSWORD=*** dbname=k"},
        {"Driver={X};PWD={a;b};UID=k", "Driver={X};PWD=***;UID=k"},
        {"postgresql://ali:gizli@sunucu/k", "postgresql://***@sunucu/k"},
        {"Şifre yanlış, e-posta ali@firma.com", "Şifre yanlış, e-posta ali@firma.com"},
    };
    for (const auto& one : cases) {
        const QString clean = WithoutSecrets(one.text);
        if (clean != one.expected)
            std::printf("%s\n", qPrintable(clean));
        CHECK(clean == one.expected);
    }
    return failures;
}

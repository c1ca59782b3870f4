// Errors of a script, under the numbers that the language gives them.
#pragma once
#include <QString>
#include <exception>
#include <stdexcept>

struct TScriptPlace {
    int Line = 0, Column = 0;  // from 1; line 0: not known yet
};

struct EScriptError : std::runtime_error {
    EScriptError(int number, const QString& description, const QString& source);
    int Number;
    QString Description, Source;
    TScriptPlace Place;
    std::exception_ptr Cause;  // what an object of the program raised, if it was one
};

struct EScriptStopped : std::runtime_error {  // by its time limit or its user; no script can catch it
    EScriptStopped() : runtime_error("The script was stopped") {}
};

namespace script {
enum Error {
    InvalidCall = 5,
    Overflow = 6,
    OutOfMemory = 7,
    SubscriptOutOfRange = 9,
    ArrayIsFixed = 10,
    DivisionByZero = 11,
    TypeMismatch = 13,
    OutOfStack = 28,
    PermissionDenied = 70,
    ObjectNotSet = 91,
    InvalidUseOfNull = 94,
    ObjectRequired = 424,
    CannotCreateObject = 429,
    NoSuchMember = 438,
    UnknownLocale = 447,
    ArgumentNotOptional = 449,
    WrongArguments = 450,
    NotACollection = 451,
    KeyExists = 457,
    UndefinedVariable = 500,
    IllegalAssignment = 501,
    UnqualifiedReference = 505,
    UndefinedClass = 506,
    BadPattern = 5017,
    ElementNotFound = 32811,
    ObjectFailed = -2147467259,

    // of the compiler
    TooDeep = 1001,
    SyntaxError = 1002,
    ExpectedOpening = 1005,
    ExpectedClosing = 1006,
    ExpectedBracket = 1007,
    ExpectedIdentifier = 1010,
    ExpectedEquals = 1011,
    ExpectedIf = 1012,
    ExpectedTo = 1013,
    ExpectedEnd = 1014,
    ExpectedFunction = 1015,
    ExpectedSub = 1016,
    ExpectedThen = 1017,
    ExpectedWend = 1018,
    ExpectedLoop = 1019,
    ExpectedNext = 1020,
    ExpectedCase = 1021,
    ExpectedSelect = 1022,
    ExpectedExpression = 1023,
    ExpectedStatement = 1024,
    ExpectedEndOfStatement = 1025,
    ExpectedInteger = 1026,
    ExpectedWith = 1029,
    IdentifierTooLong = 1030,
    InvalidNumber = 1031,
    InvalidCharacter = 1032,
    UnterminatedString = 1033,
    InvalidMe = 1037,
    InvalidExit = 1039,
    NameRedefined = 1041,
    SubWithParentheses = 1044,
    ExpectedLiteral = 1045,
    ExpectedIn = 1046,
    ExpectedClass = 1047,
    OnlyInClass = 1048,
    ExpectedAccessor = 1049,
    ExpectedProperty = 1050,
    SecondDefault = 1052,
    SetterWithoutValue = 1054,
};
QString Describe(int number);
EScriptError MakeError(Error number, const QString& name = {});  // "Type mismatch: 'name'"
[[noreturn]] void Raise(Error number, const QString& name = {});
[[noreturn]] void RaiseAt(Error number, TScriptPlace place);
void CheckStack();  // raises OutOfStack while there is still room to tell it
}

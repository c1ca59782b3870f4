// Turns the words of a script into a Program. Names are resolved when their scope ends, since a declaration may follow
// its use.
#pragma once
#include "platform/script/lexer.h"
#include "platform/script/statements.h"
#include <QSet>

namespace script {
class Parser {
public:
    explicit Parser(const Source& given);
    std::shared_ptr<const Program> Parse();
private:
    // --- words
    const Token& Peek(size_t ahead = 0) const { return tokens[std::min(at + ahead, tokens.size() - 1)]; }
    bool Sees(const char* word, size_t ahead = 0) const;  // a keyword or a sign
    bool Takes(const char* word);
    void Expect(const char* word, Error otherwise);
    // Points at the next untaken token, so callers check before they take.
    [[noreturn]] void Fail(Error error) const { RaiseAt(error, Peek().place); }
    bool SeesIdentifier(size_t ahead = 0) const;
    QString Identifier();
    bool SeesLineEnd() const { return Peek().kind == Token::NewLine || Peek().kind == Token::End; }
    bool SeesStatementEnd() const;
    void SkipSeparators();
    void EndStatement();
    void EndBlock(const char* word, Error otherwise);
    // The program owns the node, so plain pointers between nodes stay valid while it lives and
    // must not be deleted. The place is set after construction, so a constructor cannot read it
    // yet.
    template <class T, class... A> T* Make(TScriptPlace place, A&&... arguments)
    {
        auto node = std::make_unique<T>(std::forward<A>(arguments)...);
        node->place = place;
        return static_cast<T*>(program->nodes.emplace_back(std::move(node)).get());
    }
    class Nested;

    // --- expressions
    const Expression* ParseExpression(size_t level = 0);
    const Expression* ParseConcatenation(size_t level);
    const Expression* ParseOperand();
    const Expression* ParsePrimary();
    const Expression* ParseChain(size_t* lastBracket = nullptr);
    const Expression* ParseMember(const Expression* object);
    Expressions ParseArguments(bool bracketed);
    Name* ParseName();
    const Expression* Above(Expression* node, const Expressions& parts);

    // --- statements
    Block ParseBlock();
    Block ParseRestOfLine();
    void ParseStatement(Block& block);
    const Statement* ParseAssignmentOrCall();
    const Statement* Assign(TScriptPlace place, const Expression* target, TScriptAccess access);
    const Statement* ParseCall();
    const Statement* ParseIf();
    const Statement* ParseSelect();
    const Statement* ParseDo();
    const Statement* ParseWhile();
    const Statement* ParseFor();
    const Statement* ParseWith();
    const Statement* ParseExit();
    const Statement* ParseOnError();
    void ParseReDim(Block& block);

    // --- declarations
    struct Scope {
        // Receives the declarations; the position there becomes the slot in a procedure and the
        // field number in a class.
        std::vector<Declaration>* declared;
        QSet<QString> taken{};
        std::vector<Name*> used{};
        Procedure* procedure = nullptr;
        // The word that may follow Exit to leave the procedure; null outside of procedures.
        const char* exitWord = nullptr;
        // Loops open at this point. A procedure starts from 0, so an Exit For in it cannot mean a
        // loop around its declaration.
        int fors = 0, dos = 0;
    };
    bool ParseDeclaration();
    void ParseVariables(bool isPublic);
    void ParseConstants(bool isPublic);
    TScriptValue ParseConstant();
    void Claim(Scope& in, const QString& key);
    void ParseProcedure(bool isPublic, bool isDefault);
    void ParseParameters(Procedure& procedure);
    void Enter(Procedure& procedure, TScriptAccess access, bool isDefault);
    void ParseClass();
    void Resolve(Name& name, const Procedure* procedure, Procedure* growing);

    const Source& source;
    // Must not be empty: Peek stops at the last token, so looking too far ahead sees that one
    // again.
    const std::vector<Token> tokens;
    size_t at = 0;
    const std::shared_ptr<Program> program = std::make_shared<Program>();
    // Takes an address inside program, which therefore has to be declared before it.
    Scope outermost{&program->declared};
    // Points to a local variable of ParseProcedure or ParseClass while they run; their rollback
    // restores it even when an error is thrown.
    Scope* scope = &outermost;
    Class* inClass = nullptr;
    std::vector<std::pair<Name*, Procedure*>> unresolved;  // used in procedures
    // The reverse of program->globalKeys, from key to number; Resolve extends both together.
    QHash<QString, int> globalNumbers;
    // The first counts the open Nested guards, the second the one-line Ifs around the current
    // token, up to the nearest block.
    int nesting = 0, oneLineIfs = 0;
};

class Parser::Nested {  // the parser and the program recurse: both have an end
public:
    static constexpr int Deepest = 200;
    explicit Nested(Parser& of) : parser(of)
    {
        // Both checks come before the count is raised: if one throws, no destructor runs, and
        // nesting is still right.
        CheckStack();
        if (parser.nesting >= Deepest)
            parser.Fail(TooDeep);
        parser.nesting++;
    }
    ~Nested() { parser.nesting--; }
private:
    Parser& parser;
};
}

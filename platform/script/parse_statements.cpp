/*
 * Reads statements and collects them into blocks. ParseStatement picks a method by the first word,
 * and the methods for compound statements come back to ParseBlock for their bodies. A block stops
 * before a closing word without taking it, and whoever asked for the block checks that the word is
 * the right one. Counters in the current scope tell which Exit is allowed, and oneLineIfs tells
 * whether Else may end a statement.
 */
#include "platform/script/parser.h"
#include <QScopedValueRollback>

namespace script {
Block Parser::ParseBlock()
{
    const Nested nested(*this);
    // In a block of its own, Else no longer ends a statement on behalf of a one-line If further
    // out. The old count comes back when the block ends.
    const QScopedValueRollback ownLines(oneLineIfs, 0);
    Block block;
    for (SkipSeparators(); Peek().kind != Token::End; SkipSeparators()) {
        // Any closing word stops the block, fitting or not. A Next in place of Loop is thus found
        // by ParseDo, which expects its own word.
        for (const char* closing : {"end", "else", "elseif", "case", "loop", "next", "wend"})
            if (Sees(closing))
                return block;
        ParseStatement(block);
        EndStatement();
    }
    return block;
}

// What follows Then or Else on their own line.
Block Parser::ParseRestOfLine()
{
    const Nested nested(*this);
    const QScopedValueRollback oneLine(oneLineIfs, oneLineIfs + 1);
    Block block;
    for (;;) {
        while (Takes(":")) {
        }
        // A line end, Else or End stops here and is left for ParseIf. In If a Then Else b the
        // first branch is simply empty.
        if (SeesStatementEnd())
            return block;
        ParseStatement(block);
        EndStatement();
    }
}

void Parser::ParseStatement(Block& block)
{
    static constexpr std::pair<const char*, const Statement* (Parser::*)()> kinds[] = {{"if", &Parser::ParseIf},
        {"select", &Parser::ParseSelect}, {"do", &Parser::ParseDo}, {"while", &Parser::ParseWhile},
        {"for", &Parser::ParseFor}, {"with", &Parser::ParseWith}, {"exit", &Parser::ParseExit},
        {"on", &Parser::ParseOnError}, {"call", &Parser::ParseCall}};
    const TScriptPlace place = Peek().place;
    // Neither adds to the block. ParseDeclaration has taken nothing when it returns false, so the
    // checks below start at the same token.
    if (ParseDeclaration() || Takes("stop"))  // there is no debugger to stop in
        return;
    // ReDim gets the block itself, since one line may add several statements.
    if (Sees("redim"))
        return ParseReDim(block);
    if (Takes("set"))
        return block.push_back(Assign(place, ParseChain(), saSet));
    // The word is left in place: each of these methods takes it itself, for the place of its node.
    for (const auto& [word, parse] : kinds)
        if (Sees(word))
            return block.push_back((this->*parse)());
    if (!SeesIdentifier() && !Sees(".") && !Sees("me"))
        Fail(ExpectedStatement);
    block.push_back(ParseAssignmentOrCall());
}

const Statement* Parser::Assign(TScriptPlace place, const Expression* target, TScriptAccess access)
{
    Expect("=", ExpectedEquals);
    auto* assignment = Make<Assignment>(place);
    assignment->target = target;
    // The target was read as a chain, which stops before =, so just the first = assigns: a = b = c
    // stores the comparison of b with c.
    assignment->value = ParseExpression();
    assignment->access = access;
    // Null unless the value as a whole is a concatenation; in s = (s & t) the brackets hide it.
    assignment->joined = access == saLet ? dynamic_cast<const Concatenation*>(assignment->value) : nullptr;
    return assignment;
}

// Without Call, brackets at the end belong to the first argument: Show (a), b.
const Statement* Parser::ParseAssignmentOrCall()
{
    const TScriptPlace place = Peek().place;
    size_t bracket = 0;
    const Expression* chain = ParseChain(&bracket);
    if (Sees("="))
        return Assign(place, chain, saLet);
    auto* call = Make<CallStatement>(place);
    const auto* apply = dynamic_cast<const Apply*>(chain);
    call->target = apply ? apply->target : chain;
    // Two arguments in brackets cannot be read again as one bracketed expression, so Show (a, b)
    // needs Call.
    if (apply && apply->args.size() > 1)
        Fail(SubWithParentheses);
    // In Show (a), b the chain has already taken (a) as its arguments. Going back to that bracket
    // reads (a), b as the plain list, and Show (a) + 1 passes one sum. In a(1)(2) only (2) is read
    // again, because bracket holds the last one.
    if (apply && apply->args.size() == 1)
        at = bracket;
    call->args = ParseArguments(false);
    return call;
}

const Statement* Parser::ParseCall()
{
    auto* call = Make<CallStatement>(tokens[at++].place);
    const Expression* chain = ParseChain();
    const auto* apply = dynamic_cast<const Apply*>(chain);
    call->target = apply ? apply->target : chain;
    call->args = apply ? apply->args : Expressions();
    return call;
}

const Statement* Parser::ParseIf()
{
    auto* statement = Make<If>(tokens[at++].place);
    const auto condition = [&] {
        const Expression* value = ParseExpression();
        Expect("then", ExpectedThen);
        return value;
    };
    const Expression* first = condition();
    // Anything behind Then on its line, even a colon, makes this the one-line form.
    if (!SeesLineEnd()) {
        statement->branches.push_back({first, ParseRestOfLine()});
        if (Takes("else"))
            statement->branches.push_back({nullptr, ParseRestOfLine()});
        // End If is optional here and must stand on the same line. After a line end it is left to
        // an enclosing If.
        if (Sees("end") && Sees("if", 1))
            at += 2;
        return statement;
    }
    statement->branches.push_back({first, ParseBlock()});
    // Items in braces are evaluated from left to right, so the condition is read before its block.
    // As arguments in parentheses they would have no such order.
    while (Takes("elseif"))
        statement->branches.push_back({condition(), ParseBlock()});
    if (Takes("else"))
        statement->branches.push_back({nullptr, ParseBlock()});
    // A second Else or an ElseIf after Else ends up here and fails as a missing End.
    EndBlock("if", ExpectedIf);
    return statement;
}

const Statement* Parser::ParseSelect()
{
    auto* statement = Make<Select>(tokens[at++].place);
    Expect("case", ExpectedCase);
    statement->subject = ParseExpression();
    SkipSeparators();
    // Case Else sets last and leaves values empty; a Case after it fails in EndBlock.
    for (bool last = false; !last && Takes("case");) {
        Select::Case one;
        last = Takes("else");
        while (!last && (one.values.empty() || Takes(","))) {
            const Expression* value = ParseExpression();
            one.values.emplace_back(value, HowToCompare(statement->subject, value));
        }
        one.body = ParseBlock();
        statement->cases.push_back(std::move(one));
    }
    // Select Case x directly followed by End Select is allowed, with no cases.
    if (!Sees("end") && statement->cases.empty())
        Fail(ExpectedCase);
    EndBlock("select", ExpectedSelect);
    return statement;
}

const Statement* Parser::ParseDo()
{
    auto* loop = Make<Loop>(tokens[at++].place);
    const auto condition = [&] {
        // Looked at before the next line takes the word.
        loop->until = Sees("until");
        return Takes("while") || Takes("until") ? ParseExpression() : nullptr;
    };
    loop->condition = condition();
    const QScopedValueRollback inside(scope->dos, scope->dos + 1);
    loop->body = ParseBlock();
    Expect("loop", ExpectedLoop);
    // A condition may stand at one end, not both: after Do While a, the While b behind Loop is
    // left over and fails in EndStatement. With none at all the condition stays null.
    if (!loop->condition) {
        loop->condition = condition();
        loop->testsFirst = false;
    }
    return loop;
}

const Statement* Parser::ParseWhile()
{
    auto* loop = Make<Loop>(tokens[at++].place);
    // The count of dos is not raised, so Exit Do in here is accepted only if a Do loop lies around
    // it.
    loop->isDo = false;
    loop->condition = ParseExpression();
    loop->body = ParseBlock();
    Expect("wend", ExpectedWend);
    return loop;
}

const Statement* Parser::ParseFor()
{
    const TScriptPlace place = tokens[at++].place;
    const QScopedValueRollback inside(scope->fors, scope->fors + 1);
    const auto body = [&] {
        Block block = ParseBlock();
        Expect("next", ExpectedNext);
        return block;
    };
    if (Takes("each")) {
        auto* loop = Make<ForEach>(place);
        loop->item = ParseName();
        Expect("in", ExpectedIn);
        loop->collection = ParseExpression();
        loop->body = body();
        return loop;
    }
    auto* loop = Make<For>(place);
    loop->counter = ParseName();
    Expect("=", ExpectedEquals);
    loop->first = ParseExpression();
    Expect("to", ExpectedTo);
    loop->last = ParseExpression();
    // Null when no Step is written.
    loop->step = Takes("step") ? ParseExpression() : nullptr;
    loop->body = body();
    return loop;
}

const Statement* Parser::ParseWith()
{
    auto* statement = Make<With>(tokens[at++].place);
    statement->object = ParseExpression();
    statement->body = ParseBlock();
    EndBlock("with", ExpectedWith);
    return statement;
}

const Statement* Parser::ParseExit()
{
    auto* statement = Make<Exit>(tokens[at++].place);
    // The counter is tested before the word is taken, so a misplaced Exit For fails with the error
    // pointing at For.
    if (scope->fors && Takes("for"))
        statement->flow = Flow::ExitFor;
    else if (scope->dos && Takes("do"))
        statement->flow = Flow::ExitDo;
    else if (scope->exitWord && Takes(scope->exitWord))
        statement->flow = Flow::ExitProcedure;
    else
        Fail(InvalidExit);
    return statement;
}

const Statement* Parser::ParseOnError()
{
    auto* statement = Make<OnError>(tokens[at++].place);
    Expect("error", SyntaxError);
    statement->resumeNext = Takes("resume");
    Expect(statement->resumeNext ? "next" : "goto", SyntaxError);
    if (!statement->resumeNext) {
        if (!Peek().value.IsWhole() || Peek().value.ToInt() != 0)
            Fail(SyntaxError);
        at++;
    }
    return statement;
}

void Parser::ParseReDim(Block& block)
{
    const TScriptPlace place = tokens[at++].place;
    const bool preserve = Takes("preserve");
    do {
        // ReDim Preserve a(3), b(4) becomes two statements, both with Preserve and with the place
        // of the ReDim. The bounds are expressions, unlike the literals that ParseVariables
        // demands.
        auto* statement = Make<ReDim>(place);
        statement->preserve = preserve;
        statement->array = ParseName();
        Expect("(", ExpectedOpening);
        if (Sees(")"))
            Fail(ExpectedExpression);
        statement->bounds = ParseArguments(true);
        block.push_back(statement);
    } while (Takes(","));
}
}

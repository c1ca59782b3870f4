/*
 * Reads expressions by recursive descent and builds their tree from nodes that the program owns.
 * ParseExpression climbs the table of infix operators from loose to tight, until ParseOperand
 * handles signs and Not, ParseChain dots and brackets, and ParsePrimary a single word, literal or
 * bracketed expression. The methods share the position at and leave it behind what they have read.
 * Nodes that combine operands go through Above, which bounds the depth of the tree.
 */
#include "platform/script/parser.h"

namespace script {
namespace {
struct Infix {
    const char* word;
    Operator operation;
    // Null for Is as well, so that it becomes a Binary and not a Comparison.
    Comparison::Test test = nullptr;
};
using Order = std::partial_ordering;

// From the loosest binding to the tightest.
enum Level : size_t { NotLevel = 5, ConcatenationLevel = 7 };
// The index is the level. The two empty rows hold the places of Not and &: level 5 falls through
// to the comparisons at 6, and level 7 goes to ParseConcatenation. Moving a row means changing the
// enum too.
const std::vector<Infix> Levels[] = {{{"imp", Imp}}, {{"eqv", Eqv}}, {{"xor", Xor}}, {{"or", Or}}, {{"and", And}}, {},
    {{"=", nullptr, [](Order o) { return o == 0; }}, {"<>", nullptr, [](Order o) { return o != 0; }},
        {"<", nullptr, [](Order o) { return o < 0; }}, {">", nullptr, [](Order o) { return o > 0; }},
        {"<=", nullptr, [](Order o) { return o <= 0; }}, {">=", nullptr, [](Order o) { return o >= 0; }}, {"is", Is}},
    {}, {{"+", Add}, {"-", Subtract}}, {{"mod", Modulo}}, {{"\\", DivideWhole}}, {{"*", Multiply}, {"/", Divide}},
    {{"^", Power}}};
}

const Expression* Parser::Above(Expression* node, const Expressions& parts)
{
    constexpr int Highest = 500;
    // A leaf has depth 1 and a null part counts for nothing. In a + b + c the inner sum has depth
    // 2 and the outer one 3, so a sum of 501 names fails. Nested would not notice it, as such sums
    // grow in a loop.
    for (const Expression* part : parts)
        node->depth = std::max(node->depth, part ? part->depth + 1 : 0);
    if (node->depth > Highest)
        Fail(TooDeep);
    return node;
}

const Expression* Parser::ParseExpression(size_t level)
{
    if (level == std::size(Levels))
        return ParseOperand();
    if (level == ConcatenationLevel)
        return ParseConcatenation(level + 1);
    const Expression* left = ParseExpression(level + 1);
    // The loop groups operators of one level from the left: 10 - 4 - 3 is (10 - 4) - 3 = 3. The
    // right side is read one level tighter, so it cannot swallow the second minus.
    for (;;) {
        const auto infix = std::ranges::find_if(Levels[level], [&](const Infix& one) { return Sees(one.word); });
        if (infix == Levels[level].end())
            return left;
        at++;
        const Expression* right = ParseExpression(level + 1);
        left = infix->test ? Above(Make<Comparison>(left->place, infix->test, left, right), {left, right})
                           : Above(Make<Binary>(left->place, infix->operation, left, right), {left, right});
    }
}

const Expression* Parser::ParseConcatenation(size_t level)
{
    const Expression* first = ParseExpression(level);
    if (!Sees("&"))
        return first;
    // All parts of a & b & c go into one node, so a long join deepens the tree by one, not by one
    // for each &.
    auto* all = Make<Concatenation>(first->place);
    all->parts = {first};
    while (Takes("&"))
        all->parts.push_back(ParseExpression(level));
    return Above(all, all->parts);
}

// Not takes all that binds tighter than And, wherever it stands: a = Not b.
const Expression* Parser::ParseOperand()
{
    const Nested nested(*this);
    const TScriptPlace place = Peek().place;
    if (Takes("not")) {
        const Expression* operand = ParseExpression(NotLevel);
        return Above(Make<Unary>(place, Not, operand), {operand});
    }
    if (Takes("+"))
        return ParseOperand();
    if (!Takes("-"))
        return ParseChain();
    const Expression* operand = ParseOperand();
    // Folding -5 into a literal is what lets ParseConstant accept it. Literals of other types stay
    // under a Unary.
    if (const auto* literal = dynamic_cast<const Literal*>(operand);
        literal && (literal->value.IsWhole() || literal->value.Type() == vbDouble))
        return Make<Literal>(place, Negate(literal->value));
    return Above(Make<Unary>(place, Negate, operand), {operand});
}

Name* Parser::ParseName()
{
    const TScriptPlace place = Peek().place;
    // The name has no meaning yet: it waits in used until Parse resolves it, after the whole text
    // is read.
    return scope->used.emplace_back(Make<Name>(place, Identifier()));
}

const Expression* Parser::ParsePrimary()
{
    static const std::pair<const char*, TScriptValue> words[] = {{"true", true}, {"false", false}, {"empty", {}},
        {"null", TScriptValue::Null()}, {"nothing", TScriptValue::Nothing()}};
    const TScriptPlace place = Peek().place;
    if (Peek().kind == Token::Literal)
        return Make<Literal>(place, tokens[at++].value);
    for (const auto& [word, value] : words)
        if (Takes(word))
            return Make<Literal>(place, value);
    if (Takes("(")) {
        const Expression* inner = ParseExpression();
        Expect(")", ExpectedClosing);
        return Above(Make<Brackets>(place, inner), {inner});
    }
    if (Takes("new"))
        return Make<New>(place, ParseName());
    if (Takes("me"))
        return Make<Me>(place);
    if (Sees("."))
        return ParseMember(nullptr);
    if (!SeesIdentifier())
        Fail(SeesStatementEnd() ? ExpectedExpression : SyntaxError);
    return ParseName();
}

const Expression* Parser::ParseMember(const Expression* object)
{
    const TScriptPlace place = object ? object->place : Peek().place;
    at++;
    // Reserved words are fine after a dot, as in a.Next, but empty square brackets are not.
    if ((Peek().kind != Token::Word && Peek().kind != Token::Bracketed) || Peek().key.isEmpty())
        Fail(ExpectedIdentifier);
    return Above(Make<Member>(place, object, tokens[at++].spelled), {object});
}

// a.b(1).c(2)(3)
const Expression* Parser::ParseChain(size_t* lastBracket)
{
    const Expression* chain = ParsePrimary();
    while (!dynamic_cast<const Literal*>(chain)) {
        // A spaced dot starts a new expression: in Show .Name the chain ends at Show, and .Name is
        // left to be its argument.
        if (Sees(".") && !Peek().spaced)
            chain = ParseMember(chain);
        else if (Sees("(")) {
            if (lastBracket)
                *lastBracket = at;
            at++;
            Expressions parts = ParseArguments(true);
            Expression* apply = Make<Apply>(chain->place, chain, parts);
            // Added once Apply has its arguments: the target counts for the depth without becoming
            // an argument.
            parts.push_back(chain);
            chain = Above(apply, parts);
        } else
            break;
    }
    return chain;
}

Expressions Parser::ParseArguments(bool bracketed)
{
    Expressions args;
    if (bracketed ? Takes(")") : SeesStatementEnd())
        return args;
    // The gap in f(a,,c) becomes a Missing literal, while f(a,) fails, since an expression must
    // follow the last comma.
    do
        args.push_back(Sees(",") ? Make<Literal>(Peek().place, TScriptValue::Missing()) : ParseExpression());
    while (Takes(","));
    if (bracketed)
        Expect(")", ExpectedClosing);
    return args;
}
}

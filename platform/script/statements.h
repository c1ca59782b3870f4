// The kinds of statements.
#pragma once
#include "platform/script/expressions.h"

namespace script {
// Inside a catch block: what an object of the program raised becomes an error of the script, and learns its place.
[[noreturn]] void RaiseAgainAt(TScriptPlace place);

struct Assignment : Statement {
    Flow Run(Frame& frame) const override;
    const Expression *target, *value;
    TScriptAccess access;
    const Concatenation* joined;  // the value, where it is one and is given with Let
};

struct CallStatement : Statement {
    Flow Run(Frame& frame) const override;
    const Expression* target;
    Expressions args;
};

struct If : Statement {
    struct Branch {
        const Expression* condition;  // null: Else
        Block body;
    };
    Flow Run(Frame& frame) const override;
    std::vector<Branch> branches;
};

struct Select : Statement {
    struct Case {
        std::vector<std::pair<const Expression*, Mixed>> values;  // none: Case Else
        Block body;
    };
    Flow Run(Frame& frame) const override;
    const Expression* subject;
    std::vector<Case> cases;
};

struct Loop : Statement {
    Flow Run(Frame& frame) const override;
    const Expression* condition = nullptr;
    bool until = false, testsFirst = true;
    bool isDo = true;  // Exit Do passes through While ... Wend
    Block body;
};

struct For : Statement {
    Flow Run(Frame& frame) const override;
    const Name* counter;
    const Expression *first, *last, *step = nullptr;
    Block body;
};

struct ForEach : Statement {
    Flow Run(Frame& frame) const override;
    const Name* item;
    const Expression* collection;
    Block body;
};

struct With : Statement {
    Flow Run(Frame& frame) const override;
    const Expression* object;
    Block body;
};

struct ReDim : Statement {
    Flow Run(Frame& frame) const override;
    const Name* array;
    Expressions bounds;
    bool preserve;
};

struct OnError : Statement {
    Flow Run(Frame& frame) const override;
    bool resumeNext;
};

struct Exit : Statement {
    Flow Run(Frame&) const override { return flow; }
    Flow flow;
};
}

// Whoever types without looking up has typed on before a message could be read. Those keys never answer it.
#pragma once

struct TMessageForm {  // a modal form that is a message, as the boxes of questions.h are
    virtual ~TMessageForm() = default;
};

// A message that comes within this block only informs, and the work goes on behind it: what was typed meanwhile goes
// to the fields below as soon as it closes. Behind other messages, which may refuse the step, it means nothing any
// more.
class TWorkGoesOn {
public:
    TWorkGoesOn();
    ~TWorkGoesOn();
    TWorkGoesOn(const TWorkGoesOn&) = delete;
    static bool Now();
};

// A document is posted on its own day, unless somebody types another one next: where a window asks for both days,
// leaving that of the document does this. Passing the field changes nothing.
#pragma once
#include <utility>

template <class TField, class TDay> void PostOnDay(const TField& document, TField& posting, TDay& before)
{
    if (const TDay day = document.Date(); std::exchange(before, day) != day)
        posting.SetDate(day);
}

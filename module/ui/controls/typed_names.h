// A name works where a customer's or a stock's code does, and every card's code in small letters and in capitals.
#pragma once
class TForm;

enum class TTypedName {
    None,    // it is a code, or fits nothing: the form judges it
    Taken,   // its code stands in the field
    GivenUp  // several fitted, and the user chose none
};
// What was typed into the active field, which has a picker of customers or stocks: the one row that fits gives its
// code; of several the user picks one, and finds what he typed in the search field.
TTypedName TakeTypedName(TForm& form);
// The same where only codes that exist are taken: their beginnings are searched for, too.
TTypedName FindTypedCode(TForm& form);

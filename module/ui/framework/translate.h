// What a form does with its captions once they are in the user's language.
#pragma once
class TComponent;

void DoMakeUpperCase(TComponent& owner);  // its tabs and the titles of its lists; fields keep their labels

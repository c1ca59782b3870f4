// What a newcomer finds in the portfolio of the demo company.
#pragma once

// Completed slips of three customers, one of them in dollars at his own rate. Some of their cheques and notes have been
// endorsed, are at the bank, or came back unpaid.
void AddDemoSlips();

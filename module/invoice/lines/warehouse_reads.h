#pragma once
class TXQuery;

// A warehouse by its number, which is one for the company. Where older data repeat one, the session's branch comes
// first.
bool ReadDepot(TXQuery& q, const char* columns, int Depo, int Sube = -1);  // -1: of any branch

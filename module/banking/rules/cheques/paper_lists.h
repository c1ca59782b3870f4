// Cheques and notes as a table in a mail.
#pragma once
#include "module/ui/mail/html_page.h"
#include "platform/base/dataset.h"

// The rows from the current one to the end. Duzen chooses the facts above the table and its columns; EkTutar is added
// to the total.
void CekSenetHtmlTablosu(THTML& Sayfa, TDataSet& Satirlar, int Duzen, double EkTutar = 0);

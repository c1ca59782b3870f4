// Printed pages on the screen and on the system's printers.
#pragma once
struct IPrinters;

IPrinters& SystemPrinters();

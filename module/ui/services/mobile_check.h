// Finds out in the background whether the suite's mobile service is there, and notes its address (found_services.h).
// Every failure is silent.
#pragma once

void CheckMobileErpSystem(int signOnPort = 9007);
void MobileErpSystemCheckThreadBaslat();  // in a thread that ends with the session; nothing without a sign-on server

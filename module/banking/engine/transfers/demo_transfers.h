// What a newcomer finds in the demo company's bank accounts.
#pragma once

void AddDemoTransfers();  // a customer's payment, an EFT to a supplier with its charge, a virman with two deductions

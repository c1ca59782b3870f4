// The demo company's general vouchers.
#pragma once

void AddDemoVouchers();

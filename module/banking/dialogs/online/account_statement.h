// "Online Hesap Özeti": the company's bank statement, as a page of its online banking service.
#pragma once

void ShowOnlineAccountStatement();  // modal; EKorvanWarning names the setting while the page has no address

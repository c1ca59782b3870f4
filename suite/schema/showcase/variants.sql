-- Stocks are sold in variants. The stock module has the screen for this switch.
update tblstokparam set esnekyap = 'E';

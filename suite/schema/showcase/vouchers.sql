-- Bank lines of general vouchers move the bank accounts.
update tblparam set banka_entegre = 'E';

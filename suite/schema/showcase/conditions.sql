-- Sales documents ask for a condition: BAYI gives discounts by amount, terms and free goods, CIRO has a turnover budget.
update tblsfatuprm set c_yedek16 = 'E', mal_fazlasi_iskonto = 'E';

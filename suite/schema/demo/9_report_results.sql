-- Users may keep the results of their reports.
update tblparam set raporsonuclari = 'E', raporsayisi = 0;

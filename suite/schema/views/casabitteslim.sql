-- Places that goods are delivered to, where the setting CARI / TESLIMCARIGOSTERME keeps them apart from customers.
create view casabitteslim as select * from tblcasabit where sube_kodu in (-1, k_sube()) and isletme_kodu = -3;

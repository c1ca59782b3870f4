-- The order summary wrote open orders into the freight factors of customers, where invoices and transports counted with them.
update tblcasabitek e set aciksiparis = c.nakliye_katsayisi from tblcasabit c
where c.cari_kod = e.cari_kod and c.cari_kod in (select cari_kod from tblsipbakiyecari);
update tblcasabit set nakliye_katsayisi = 0 where cari_kod in (select cari_kod from tblsipbakiyecari);

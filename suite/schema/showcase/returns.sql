-- Purchases may be paid with a card of the company, and a return asks how it is refunded.
update tblafatuprm set hizliodeme = 'E';
update tblsfatuprm set alisiadedet = 'E';

-- The window asks for the name and address of a buyer without a card: the document keeps them.
update tblsfatuprm set muhtelifcarikaydet = 'E';
update tblafatuprm set muhtelifcarikaydet = 'E';
update tblteklifprm set muhtelifcarikaydet = 'E';

-- A line shows its VAT rate, and takes another one.
update tblsfatuprm set kdvdegis = 'E';
update tblafatuprm set kdvdegis = 'E';

-- The switches of 9_entry_of_goods.sql begin as 'H', never empty, so that it found none of them. A company that has moved goods keeps
-- what it has; barcodes that were entered are found in any.
update tblstokparam set gir_ipt_eksibakiyekontrol = 'E' where not exists (select from tblsthar) and current_schema not in ('demo', 'ortak');
update tblsfatuprm set barkoddosyadanmi = 'E' where current_schema not in ('demo', 'ortak');
update tblafatuprm set barkoddosyadanmi = 'E' where current_schema not in ('demo', 'ortak');
update tblteklifprm set barkoddosyadanmi = 'E' where current_schema not in ('demo', 'ortak');

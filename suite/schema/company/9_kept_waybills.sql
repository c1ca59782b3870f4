-- Waybills stay when they are invoiced: whoever deletes the invoice is asked what becomes of the goods. A company that has moved some keeps what it has.
update tblsfatuprm set irssaklansin = 'E' where not exists (select from tblsthar) and current_schema not in ('demo', 'ortak');
update tblafatuprm set irssaklansin = 'E' where not exists (select from tblsthar) and current_schema not in ('demo', 'ortak');

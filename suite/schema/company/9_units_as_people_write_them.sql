-- Sets, pails, and boxes as suppliers write them. TN stays open: it is a ton to some, and to others a tin.
insert into tblefatolcubirim (korvanunitcode, unitcode) values ('TK', 'SET'), ('KV', 'BJ'), ('BX', 'BX') on conflict do nothing;

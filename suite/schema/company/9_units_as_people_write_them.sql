-- Sets, pails, kilowatt hours, and boxes as suppliers write them. TN stays open: it is a ton to some, and to others a tin.
insert into tblefatolcubirim (korvanunitcode, unitcode) values ('TK', 'SET'), ('KV', 'BJ'), ('BX', 'BX'), ('KW', 'KWH') on conflict do nothing;

-- The script editor; changes of scripts go into the record history.
insert into program (modul_no, program_no, program_ad) values (1, 980, 38005) on conflict do nothing;
insert into korvanlog_mapping (modul_no, program_no, tablename, column1)
values (1, 980, 'TBLFORMSCRIPT', 'FORMADI'), (1, 980, 'TBLKOSSCRIPT', null) on conflict do nothing;

-- Reports find tagged documents in their header views.
update hashtagtableview_mapping m
set raporview = case m.tablename when 'TBLFATUIRS' then 'FATANA' else 'SIPANA' end, raporkisit = l.column3
from korvanlog_mapping l
where l.modul_no = m.modul_no and l.program_no = m.program_no and l.tablename = m.tablename
  and m.tablename in ('TBLFATUIRS', 'TBLSIPAMAS');

-- Requests and offers begin with the parameters of sales documents.
do $$ declare names text; begin
  select string_agg(column_name, ',') into names from information_schema.columns
  where table_schema = current_schema and table_name = 'tblsfatuprm'
    and column_name in (select column_name from information_schema.columns where table_schema = current_schema and table_name = 'tblteklifprm');
  execute format('insert into tblteklifprm (tip,%s) select t.tip,%s from tblsfatuprm, (values (''0''),(''1''),(''2''),(''3'')) t (tip)', names, names);
end $$;

-- Where the demo company differs from a new one: it types its numbers, and VAT rates, currencies and balances are not watched.
update tblisletmeler set adi = 'Demo';
do $$ declare name text; begin
    foreach name in array array['tblsfatuprm', 'tblafatuprm', 'tblteklifprm'] loop
        execute format('update %I set faturada_seri_varmi = ''H'', kdvdegis = ''H'', doviz_takip = ''H'', eksi_bakiye_gosterim = ''H''', name);
    end loop;
end $$;
update tblparam set doviz_takibi = 'H';

-- Where the demo company differs from a new one: it types its numbers, VAT rates, currencies and balances are not watched, and prices come from
-- its lists alone.
update tblisletmeler set adi = 'Demo';
do $$ declare name text; begin
    foreach name in array array['tblsfatuprm', 'tblafatuprm', 'tblteklifprm'] loop
        execute format('update %I set faturada_seri_varmi = ''H'', kdvdegis = ''H'', doviz_takip = ''H'', eksi_bakiye_gosterim = ''H''', name);
    end loop;
end $$;
update tblparam set doviz_takibi = 'H';
update tblstokparam set c_yedek4 = 'E';

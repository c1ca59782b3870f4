-- References of exports that documents and vouchers have named.
create view dekotraekr as select sube_kodu, seri_no, dekont_no, sira_no, exportrefno from dekotra;
create view exportrefnorehber as
    select exportrefno from fatuirs where exportrefno <> ''
    union select exportrefno from sipamas where exportrefno <> ''
    union select exportrefno from dekotra where exportrefno <> '';

-- References of exports that documents and vouchers have named.
create view dekotraekr as select distinct exportrefno from dekotra where exportrefno <> '';
create view exportrefnorehber as
    select exportrefno from fatuirs where exportrefno <> ''
    union select exportrefno from sipamas where exportrefno <> ''
    union select exportrefno from dekotra where exportrefno <> '';

-- The designs that a contact may get by mail.
create view epostadizaynsabit as
    select dizaynno, sube_kodu, dizayntipi, dznadi, dznacik, grsdzn, (orijinal is null)::int as own  -- made by the company
    from tbldizaynsabit where eposta = 'E';

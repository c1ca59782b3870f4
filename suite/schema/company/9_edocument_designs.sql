-- What e-documents take from a design: notes, names of lines and the customer's contacts. Those of printed documents are in routines/designs.sql.
-- 99 e-invoice, 100 e-archive, 101 e-archive of internet sales, 104 e-waybill.
insert into tbldizaynsabit (dizayntipi, dznadi, dznacik, eposta, metin)
select kind, name, description, 'H', $d$# notes
value 1100 each=Notlar "{Not}"
value 2004 each=Kalemler "{Not}"
# the name of a line, where one was typed for it
value 2003 each=Kalemler "{Ad}"
# the customer's fax, telephone and e-mail
value 1041 "{Cari.Faks}"
value 1042 "{Cari.Telefon}"
value 1043 "{Cari.EPosta}"
$d$ from (values (99, 'EFATURA', 'E-Fatura'), (100, 'EARSIV', 'E-Arşiv fatura'), (101, 'EARSIVIN', 'E-Arşiv fatura, internet satışı'),
    (104, 'EIRSALIY', 'E-İrsaliye')) as design (kind, name, description)
on conflict do nothing;

-- What e-documents take from a design: notes, names of lines, the customer's contacts, and the account that public
-- administrations pay into. 99 e-invoice, 100 e-archive, 101 e-archive of internet sales, 104 e-waybill.
do $designs$
declare
    common text := $d$# notes
value 1100 each=Notlar "{Not}"
value 2004 each=Kalemler "{Not}"
# the name of a line, where one was typed for it
value 2003 each=Kalemler "{Ad}"
# the customer's fax, telephone and e-mail
value 1041 "{Cari.Faks}"
value 1042 "{Cari.Telefon}"
value 1043 "{Cari.EPosta}"
$d$;
    account text := $d$# the company's IBAN, its currency, and the means of payment (42: transfer)
value 1087 if=Cari.Kamu "TR330006100519786457841326"
value 1088 if=Cari.Kamu "TRY"
value 1090 if=Cari.Kamu "42"
$d$;
begin
    insert into tbldizaynsabit (dizayntipi, dznadi, dznacik, eposta, metin) values
        (99, 'EFATURA', 'E-Fatura', 'H', common || account),
        (100, 'EARSIV', 'E-Arşiv fatura', 'H', common),
        (101, 'EARSIVIN', 'E-Arşiv fatura, internet satışı', 'H', common),
        (104, 'EIRSALIY', 'E-İrsaliye', 'H', common)
    on conflict do nothing;
end $designs$;

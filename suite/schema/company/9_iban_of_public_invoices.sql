-- Public administrations pay into an account that their e-invoices name: the company's own, as printed invoices have it.
update tbldizaynsabit set metin = metin || $d$# for public administrations: the company's IBAN, its currency, and the means of payment (42: transfer)
value 1087 if=Cari.Kamu "{Firma.IBAN}"
value 1088 if=Cari.Kamu "TRY"
value 1090 if=Cari.Kamu "42"
$d$ where dizayntipi = 99 and dznadi = 'EFATURA' and metin not like '%value 1087%';

-- To whom "Plasiyer Kodu Değiştirme" can give a document.
insert into tblcariplasiyer (plasiyer_kodu, plasiyer_aciklama) values ('P01', 'Selin Aydın'), ('P02', 'Murat Kaya') on conflict do nothing;

-- A payment plan: a quarter at once, the rest after one and two months.
insert into tblcaodemas (odekod, aciklama) values ('3TAKSIT', '%25 peşin, 30 ve 60 gün');
insert into tblcaodetra (odekod, sirano, vadetipi, gun, oran) values
    ('3TAKSIT', 1, 1, 0, 25), ('3TAKSIT', 2, 1, 30, 37.5), ('3TAKSIT', 3, 1, 30, 37.5);

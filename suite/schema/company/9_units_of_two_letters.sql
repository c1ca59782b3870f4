-- A stock's card keeps two letters of its unit: SAAT becomes SA, KUTU KU. They have the code of the whole word.
-- KT is what the guide has for boxes.
insert into tblefatolcubirim (korvanunitcode, unitcode) values
    ('TO', '26'), ('PA', 'PA'), ('KU', 'BX'), ('KT', 'BX'), ('KO', 'CT'), ('KA', 'CS'), ('TA', 'SET'), ('CI', 'PR'), ('DU', 'DZN'), ('RU', 'RO'), ('SI', 'BO'),
    ('CU', 'SA'), ('TE', 'TN'), ('BI', 'CA'), ('VA', 'BLL'), ('SA', 'HUR'), ('GU', 'DAY'),
    ('KI', 'KGM'), ('LI', 'LTR'), ('ME', 'MTR'), ('Kİ', 'KGM'), ('Lİ', 'LTR'), ('Çİ', 'PR'), ('DÜ', 'DZN'), ('Şİ', 'BO'), ('ÇU', 'SA'),
    ('Bİ', 'CA'), ('GÜ', 'DAY')
on conflict do nothing;

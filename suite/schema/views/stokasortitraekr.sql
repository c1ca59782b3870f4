-- The assortments of a stock, each once, with their names.
create view stokasortitraekr as select distinct t.stok_kodu, t.asortikod, m.asortiacik from stokasortitra t left join asortimas m on m.asortikod = t.asortikod;

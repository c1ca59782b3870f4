-- The key of costs restricts as its screen writes it: the first version had only the kind and the days, which nothing can read.
with whole as (
    select '<Filter><FatuIrs><BelgeTipi>2</BelgeTipi><Tipi>0</Tipi><BelgeNo><Baslangic></Baslangic><Bitis></Bitis></BelgeNo><CariKod><Baslangic></Baslangic><Bitis></Bitis></CariKod><Kod1></Kod1><Kod2></Kod2><CariGrupKod></CariGrupKod>'
        || '<Tarih><Baslangic>01.01.2020</Baslangic><Bitis>31.12.2099</Bitis></Tarih><BagliCariKodu></BagliCariKodu></FatuIrs><FatuEk>'
        || (select string_agg(format('<A%s></A%s>', n, n), '' order by n) from generate_series(1, 14) n) || '</FatuEk><StSabit><StokKod><Baslangic></Baslangic><Bitis></Bitis></StokKod>'
        || '<StokGrup>' || codes || '</StokGrup>' || (select string_agg(format('<StokKod%s>%s</StokKod%s>', n, codes, n), '' order by n) from generate_series(1, 5) n)
        || '<CariSaticiKod>' || codes || '</CariSaticiKod>' || fields || '</StSabit><CaSabit>' || fields || '</CaSabit></Filter>' as purchases
    from (select '<MultipleVal>false</MultipleVal><Baslangic></Baslangic>' as codes,
        (select string_agg(format('<Kull%s><FieldName></FieldName><FieldType>0</FieldType><FieldVal></FieldVal></Kull%s>', n, n), '' order by n) from generate_series(1, 3) n) as fields) parts)
update tblhizmetmaliyetdagitimanahtar set
    kaynakkisit = case when kaynakkisit like '%<Tipi>%' then kaynakkisit else purchases end, hedefkisit = case when hedefkisit like '%<Tipi>%' then hedefkisit else purchases end
from whole where kod = 'MASRAF' and (kaynakkisit not like '%<Tipi>%' or hedefkisit not like '%<Tipi>%');

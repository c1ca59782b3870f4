-- Whoever receives shirts has to tell their sizes apart. A size alone ("42") might be the code of other goods of his, and be booked as those.
update tbldizaynsabit set metin = metin || $d$
# size, colour and whatever else tells goods under one code apart
value 2008 each=Kalemler "Özellik: {Yapilandirma}"
$d$ where (dizayntipi, dznadi) in ((99, 'EFATURA'), (100, 'EARSIV'), (101, 'EARSIVIN'), (104, 'EIRSALIY')) and metin not like '%value 2008%';

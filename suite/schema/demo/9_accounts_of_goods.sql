-- All goods of the demo company share their accounts; nobody is asked about that.
update tblparam set hesdetsoruldu = 'E';

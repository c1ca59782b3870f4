-- In a company with branches the cards of customers and stocks mostly belong to all of them.
update tblstsabit set sube_kodu = -1 where sube_kodu = 0;
update tblcasabit set sube_kodu = -1 where sube_kodu = 0;

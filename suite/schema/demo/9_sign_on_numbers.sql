-- Notifications name users by their single sign-on numbers.
update tblkullanp set ssouserid = kullanici_no where kullanici_no > 0 and ssouserid is null;

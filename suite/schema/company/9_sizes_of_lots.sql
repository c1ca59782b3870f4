-- Who sells small cakes gets the lots of small cakes, not those of the big ones.
update tblseriparam set yapkodseri = 'E';

-- Lots expire as the shelf life on their stock card says.
update tblseriparam set skt_riske_gore_hesaplansin = 'E';

document.title = 'Qivora'

export const texts = {
  offline: {
    tr: 'Cihaz bir ağa bağlı değil.',
    en: 'The device is not connected to a network.',
  },
  timeout: {
    tr: 'Sunucu zamanında yanıt vermedi.',
    en: 'The server did not answer in time.',
  },
  unreachable: {
    tr: 'Sunucuya ulaşılamadı. Sunucu adresini ve ağ bağlantısını kontrol ediniz.',
    en: 'The server could not be reached. Check its address and the network.',
  },
  refused: {
    tr: 'Bu sunucu adresine bağlanma izni yok. Sistem yöneticinize başvurunuz.',
    en: 'Connections to this server address are not allowed. Ask your administrator.',
  },
  certificate: {
    tr: 'Sunucunun güvenlik sertifikası doğrulanamadı. Sistem yöneticinize başvurunuz.',
    en: "The server's security certificate could not be verified. Ask your administrator.",
  },
  status: {
    tr: 'Sunucu bir hata bildirdi.',
    en: 'The server reported an error.',
  },
  unreadable: {
    tr: 'Sunucunun yanıtı okunamadı.',
    en: "The server's reply could not be read.",
  },
};

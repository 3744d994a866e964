/**
 * Pairs a Turkish with an English sentence for each way in which reaching a server can fail, so
 * that both languages change together. Two of the keys, `offline` and `unreachable`, are also the
 * codes with which `openSocket` throws its `HttpError`: the first where the device has no
 * connection at all, the second for whatever goes wrong after that. `unlisted` and `signedOut`
 * speak of the terminal's own server, not only of the one that was addressed, which is why their
 * advice differs from that of `unreachable`.
 */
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
  unlisted: {
    tr: 'Sunucuya doğrudan ulaşılamadı, terminalin sunucusu da bu adresi tanımıyor. Adresi kontrol ediniz veya sistem yöneticinize başvurunuz (RELAY).',
    en: "The server could not be reached directly, and the terminal's own server doesn't list this address. Check it, or ask your administrator (RELAY).",
  },
  signedOut: {
    tr: 'Terminalin sunucusu bu cihazın oturumunu doğrulayamadı. Çıkış yapıp yeniden oturum açınız.',
    en: "The terminal's own server could not confirm that this device is signed in. Sign out and in again.",
  },
  tooMany: {
    tr: 'Çok fazla hatalı giriş denendi. Bir dakika sonra tekrar deneyiniz.',
    en: 'Too many sign-ins have failed. Try again in a minute.',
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

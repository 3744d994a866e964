import type { Texts } from '../../languages';

export const texts = {
  confirmWipe: {
    tr: 'Bütün verileri silmek istiyor musunuz?',
    en: 'Do you want to delete the data?',
  },
  wiped: { tr: 'Tüm Veriler Başarıyla Silindi.', en: 'All data deleted.' },
  confirmReset: {
    tr: 'Veri tarihini sıfırlamak istiyor musunuz  ?',
    en: 'Do you want to reset the data date?',
  },
  errorsReset: {
    tr: 'Veri İndir Hata Kayıtları Sıfırlandı',
    en: 'Download Data Failure Records Reset',
  },
  dataType: { tr: 'Veri Tipi?', en: 'Data type?' },
  enterPassword: { tr: 'Lütfen Şifrenizi Giriniz!:', en: 'Password ! :' },
  wrongPassword: { tr: 'Şifre Hatalı', en: 'Wrong password.' },
  deleted: { tr: 'Veri Başarıyla Silindi', en: 'Data deleted.' },
  backupFailed: { tr: 'Yedek alınamıyor. Tekrar deneyiniz.', en: 'Try Again.' },
  backupDownloading: {
    tr: 'Yedek iki dosya olarak indiriliyor. İkisini birlikte saklayınız.',
    en: 'The backup is being downloaded as two files. Keep them together.',
  },
  bothFilesSaved: {
    tr: 'Mevcut veritabanı iki dosya olarak indiriliyor. İkisi de kaydedildi mi?',
    en: 'The current database is being downloaded as two files. Have both been saved?',
  },
  backupDamaged: {
    tr: 'Dosya hasarlı veya bir yedek dosyası değil.',
    en: 'The file is damaged, or is no backup.',
  },
  backupForeign: {
    tr: 'Yedek başka bir firmaya ait veya başka bir sunucu adresiyle oturum açılarak alınmış.',
    en: 'The backup is of another company, or was made under another server address.',
  },
  backupsOfOthers: {
    tr: 'Yedek başka bir kullanıcıya ait. Geri yüklemek için o kullanıcıyla oturum açınız. Kod eki:',
    en: 'The backup is another user’s. Sign in as that user to restore it. Code suffix:',
  },
  backupNewer: {
    tr: 'Yedek daha yeni bir versiyonla alınmış. Önce uygulamayı güncelleyiniz.',
    en: 'The backup was made by a newer version. Update the app first.',
  },
  notRestored: { tr: 'Yedek geri yüklenemedi.', en: 'The backup could not be restored.' },
  dataUnchanged: { tr: 'Mevcut verileriniz değişmedi.', en: 'Your data has not changed.' },
  pickBothFiles: {
    tr: 'Yedeğin iki dosyasını da seçiniz. Adları şöyle başlar:',
    en: 'Choose both files of the backup. Their names begin with:',
  },
  chooseFiles: { tr: 'Dosya Seç', en: 'Choose Files' },
  folderUnreadable: { tr: 'Yedek klasörü okunamadı.', en: 'The backup folder could not be read.' },
  serviceLost: {
    tr: 'Servis bağlantısı kurulamadı veya kapandı.',
    en: 'The service link could not be opened, or has closed.',
  },
  serviceUnsafe: {
    tr: 'Servis bağlantısı güvenli değil. Servisin komutları çalıştırılmayacak.',
    en: 'The service link is not secure. Its commands will not be run.',
  },
  noServiceForDemo: {
    tr: 'Demo kullanıcısı servise bağlanamaz.',
    en: 'The demo user cannot connect to the service.',
  },
  updateAtNextStart: {
    tr: 'Yeni versiyon hazır. Bir sonraki açılışta yüklenecek.',
    en: 'The new version is ready. It will be installed at the next start.',
  },
  restartForUpdate: {
    tr: 'Yeni versiyon hazır. Uygulama yeniden başlatılsın mı?',
    en: 'The new version is ready. Restart the app?',
  },
  updateNotServed: {
    tr: 'Yeni bir versiyon var, ancak bu adreste henüz yayınlanmamış.',
    en: 'There is a new version, but not at this address yet.',
  },
  updateCheckFailed: {
    tr: 'Güncelleme kontrol edilemedi. Lütfen tekrar deneyiniz.',
    en: 'Could not check for updates. Please try again.',
  },
} satisfies Texts;

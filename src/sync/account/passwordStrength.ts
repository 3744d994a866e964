/*
 * Rates a password from 0 to 4 and explains the rating in Turkish. One estimator is built when the
 * module loads, from the library's common word lists and keyboard graphs plus Turkish personal
 * names and place names. `passwordStrength` runs it and translates the keys it answers with
 * through the two tables of texts.
 */
import { ZxcvbnFactory } from '@zxcvbn-ts/core';
import { adjacencyGraphs, dictionary } from '@zxcvbn-ts/language-common';
import { getIlIlceMap } from '../../domain/places/places';

/* Its word lists are big: import this module on first use. */

const NAMES = `mehmet mustafa ahmet ali hüseyin hasan ibrahim ismail osman yusuf murat ömer ramazan
  halil süleyman abdullah mahmut recep salih fatih kadir emre hakan kemal burak serkan gökhan fatma ayşe
  emine hatice zeynep elif meryem şerife zehra sultan hanife merve özlem esra yasemin hülya leyla yılmaz
  kaya demir şahin çelik yıldız yıldırım öztürk aydın özdemir arslan doğan kılıç aslan çetin kara koç
  kurt özkan şimşek polat korkmaz erdoğan yavuz güneş aksoy`.split(/\s+/);

/** In small letters, each also as it is typed without Turkish letters. */
const spellings = (words: readonly string[]): string[] => [
  ...new Set(
    words.flatMap((word) => {
      // The Turkish locale matters here: it turns `I` into `ı` and `İ` into `i`, which the default
      // rules do not.
      const small = word.toLocaleLowerCase('tr');
      // NFD splits a letter such as `ş` into `s` and a mark, which is then dropped. The dotless
      // `ı` has no such parts and is replaced by itself. `Gümüşhane` gives `gümüşhane` and
      // `gumushane`; a word without Turkish letters gives the same text twice, and the set keeps
      // one.
      return [small, small.normalize('NFD').replace(/\p{M}/gu, '').replaceAll('ı', 'i')];
    }),
  ),
];

const places = getIlIlceMap();
/**
 * The estimator ranks words by their position in a list, so earlier ones count as easier to guess;
 * `spellings` keeps the order.
 */
const estimator = new ZxcvbnFactory({
  graphs: adjacencyGraphs,
  // The estimator picks its warning by these names: "wikipedia" is its name for plain words.
  dictionary: {
    ...dictionary,
    'names-tr': spellings(NAMES),
    'wikipedia-tr': spellings([...places.keys(), ...[...places.values()].flat()]),
  },
});

/** Without translations the estimator answers with these keys. */
const WARNINGS: Readonly<Record<string, string>> = {
  topTen: 'Bu ilk 10 ortak şifredir.',
  topHundred: 'Bu en iyi 100 ortak şifredir',
  common: 'Bu çok yaygın bir şifredir',
  similarToCommon: 'Bu yaygın olarak kullanılan bir şifreye benziyor.',
  wordByItself: 'Tek başına bir kelimeyi tahmin etmek kolaydır',
  namesByThemselves: 'Adları ve soyadları tahmin etmek kolaydır.',
  commonNames: 'Ortak adlar ve soyadları tahmin etmek kolaydır',
  straightRow: 'Ardışık tuşların tahmin edilmesi kolaydır.',
  keyPattern: 'Kısa Klavye Kalıplarının Tahmin Edilmesi Kolaydır.',
  simpleRepeat: '"aaa" gibi tekrarlayan kayıtları bulmak kolaydır.',
  extendedRepeat: '"Abcabcabc" gibi tekrarlar "abc" den tahmin etmek için biraz daha zordur',
  sequences: 'Abc veya 6543 gibi dizilerin tahmin edilmesi kolaydır',
  recentYears: 'Son yılların tahmin edilmesi kolay',
  dates: 'Genellikle tarihleri tahmin etmek kolaydır',
};
/**
 * Kept apart from the warnings because keys such as `sequences` and `dates` occur in both with
 * different texts.
 */
const SUGGESTIONS: Readonly<Record<string, string>> = {
  anotherWord: 'Bir veya iki kelime daha ekleyin. Yaygın olmayan kelimeler daha iyidir.',
  capitalization: 'Büyük harf kullanımı çok yardımcı olmuyor',
  allUppercase: 'Büyük harfi neredeyse küçük harf kadar tahmin etmek kolaydır.',
  reverseWords: 'Ters çevrilmiş kelimelerin tahmin edilmesi zor değil.',
  l33t: "'A' yerine '@' gibi tahmin edilebilir ikameler pek yardımcı olmuyor",
  longerKeyboardPattern: 'Daha uzun ve tekrarlamayan bir parola tercig etmelisiniz.',
  repeated: 'Tekrarlanan kelime ve karakterlerden kaçının',
  sequences: 'Dizileri kullanmaktan kaçının',
  recentYears: 'Son yıllardan kaçının',
  associatedYears: 'Sizinle ilişkili yıllardan kaçının',
  dates: 'Sizinle ilişkilendirilen tarihlerden ve yıllardan kaçının',
};

/**
 * The sign-up demands a score of at least 3. The feedback is empty when the estimator has nothing
 * to say.
 */
export interface Strength {
  score: 0 | 1 | 2 | 3 | 4;
  feedback: string;
}

export function passwordStrength(password: string): Strength {
  const { score, feedback } = estimator.check(password);
  // The warning may be null, and a key may lack a translation; both end as empty text.
  const warning = WARNINGS[feedback.warning ?? ''] ?? '';
  // A suggestion without a translation becomes an empty list, which `flatMap` drops, so no stray
  // comma appears.
  const suggestions = feedback.suggestions.flatMap((key) => SUGGESTIONS[key] ?? []);
  return { score, feedback: `${warning} ${suggestions.join(', ')}`.trim() };
}

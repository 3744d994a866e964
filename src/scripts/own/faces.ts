import type { Channel } from '../../base/channel';
import { isReplaceable, Unchangeable } from '../../base/replaceable';
import { BaseDocument } from '../../document/document';
import type { StokDurumu } from '../../document/types';
import { onEtiketPrintEvent } from '../../domain/events';
import { rowLists } from './catalogue';
import { Deferred } from './future';
import { printNames } from './prints';
import { firstRow, rowSet } from './rowSet';

/*
 * The application as scripts see it. They call an operation with callbacks behind its arguments, name a
 * line by its index, and hear on a channel who has published. The application itself keeps its promises.
 */

type Operation = (this: unknown, ...args: unknown[]) => unknown;

/** These take functions as arguments. Behind those of all others, functions are callbacks. */
const TAKE_FUNCTIONS: ReadonlySet<PropertyKey> = new Set([
  'Future',
  'PBDisable',
  'sumOf',
  'storeTogether',
  'depozito_iade_cagir',
  'evrak_print',
  'evrak_send_to_printer',
  '_satis_fiyat_ozel_query',
  '_handleErrors',
  'CallbackGenericError',
  'getPredicateByStok',
  'transaction',
  'setupSearchPrefs',
  'yazici_tara',
  ...printNames,
]);

/** These of a document take a line first, and these answer with one. */
const TAKE_A_LINE: ReadonlySet<PropertyKey> = new Set([
  'barkodDegistir',
  'satirAciklamaDegistir',
  'satirFiyatDegistir',
  'satirIskontoAlanlariUygula',
  'satirIskontoUygula',
  'satirMiktarDegistir',
  'satirSil',
  'sipMiktarGetir',
  'sipMiktarKarsila',
]);
const FINDS_A_LINE = 'ayniKodluSatirGetir';

/** This one is told whether it gets a card or a line; scripts have one name for both. */
const CHECKS_STOCK = 'stokDurumKontrol';
const fromScript = ({ stok, ...durum }: { stok: object }) =>
  'birim_katsayi' in stok ? { ...durum, satir: stok } : { ...durum, stok };
const toScript = ({ stok, satir, ...durum }: StokDurumu) => ({ ...durum, stok: satir ?? stok });

const faces = new WeakMap<object, unknown>();
const originals = new WeakMap<object, object>();
/** What scripts have put in place of an operation. */
const replacements = new WeakMap<object, Operation>();

const isObject = (value: unknown): value is object =>
  (typeof value === 'object' && value !== null) || typeof value === 'function';
const isOperation = (value: unknown): value is Operation =>
  typeof value === 'function' && !/^class\b/.test(Function.prototype.toString.call(value));
const isChannel = (value: unknown): value is Channel<unknown> =>
  typeof value === 'object' && value !== null && 'singleSubscribe' in value;
const hasOperations = (value: object): boolean => {
  const members = Object.values(value);
  const isPlain = Object.getPrototypeOf(value) === Object.prototype;
  return members.some((it) => isChannel(it) || (isPlain && isOperation(it)));
};

const originalOf = (value: unknown): unknown =>
  isObject(value) ? (originals.get(value) ?? value) : value;

/** What a script gets for something of the application; data are handed out as they are. */
export function faceOf(value: unknown, name: PropertyKey = ''): unknown {
  if (!isObject(value) || originals.has(value)) return value;
  if (!faces.has(value)) {
    const face = makeFace(value, name);
    faces.set(value, face);
    if (isObject(face) && face !== value) originals.set(face, value);
  }
  return faces.get(value);
}

function makeFace(value: object, name: PropertyKey): unknown {
  if (isOperation(value)) return operationFace(value, name);
  if (value instanceof BaseDocument || value === BaseDocument.prototype) return documentFace(value);
  if (isChannel(value)) return channelFace(value);
  if (!Array.isArray(value) && hasOperations(value)) {
    return new Proxy(value, {
      get: (_, member) => published(value, member),
      set: (_, member, own) => replace(value, member, own),
    });
  }
  return value;
}

interface Call {
  args: unknown[];
  succeeded?: Operation | undefined;
  failed?: Operation | undefined;
}

/** Parts the callbacks from the arguments. A null in place of one counts as none. */
function readCall(given: readonly unknown[], expected: number): Call {
  const args = [...given];
  while (args.length > expected && args.at(-1) === null) args.pop();
  const callbacks: Operation[] = [];
  while (typeof args.at(-1) === 'function') callbacks.unshift(args.pop() as Operation);
  const [first, second] = callbacks;
  if (first && !second && args.length > expected && args.at(-1) === null) {
    return { args: args.slice(0, -1), failed: first };
  }
  return { args, succeeded: first, failed: second };
}

function operationFace(operation: Operation, name: PropertyKey): Operation {
  const answerOf = (answer: unknown) =>
    rowLists.has(name) ? rowSet(answer === undefined ? [] : [answer]) : faceOf(answer);
  return function (...given) {
    const call = TAKE_FUNCTIONS.has(name)
      ? { args: [...given] }
      : readCall(given, operation.length);
    return run(call, () => {
      const answer = Reflect.apply(operation, originalOf(this), call.args.map(originalOf));
      // Wrapped once more, it would lose what tells it from a promise.
      if (answer instanceof Deferred) return answer;
      return answer instanceof Promise ? Deferred.resolve(answer).then(answerOf) : faceOf(answer);
    });
  };
}

/** Runs an operation and tells the callbacks how it went. */
function run({ succeeded, failed }: Call, work: () => unknown): unknown {
  let answer: unknown;
  try {
    answer = work();
  } catch (error) {
    if (!failed) throw error;
    return failed(error);
  }
  if (!(answer instanceof Promise)) {
    succeeded?.(answer);
  } else if (succeeded || failed) {
    // Where nobody wants to hear of a failure, it is still logged; once.
    void answer.then(succeeded, failed);
    answer.catch(() => {});
  }
  return answer;
}

/** Milliseconds for a script to answer in, unless it has opened something that waits for its user. */
const PATIENCE = 60_000;
const LOOK = 1000;

/** Of every kind: dialogs, popups, lists to choose from. */
const modalsInView = (): Element[] => [
  ...(globalThis.document?.querySelectorAll('.modal-in') ?? []),
];

/** One that forgets to answer would stop all that waits behind it, as every further scan. */
async function inTime<T>(name: PropertyKey, ask: () => Promise<T>): Promise<T> {
  const before = new Set(modalsInView());
  let silent = 0;
  let timer: ReturnType<typeof setInterval> | undefined;
  const end = new Promise<never>((_, reject) => {
    timer = setInterval(() => {
      if (modalsInView().some((modal) => !before.has(modal))) return;
      silent += LOOK;
      if (silent >= PATIENCE) reject(new Error(`A script's ${String(name)} has not answered`));
    }, LOOK);
  });
  try {
    return await Promise.race([ask(), end]);
  } finally {
    clearInterval(timer);
  }
}

/** Asks an operation of a script. One that takes callbacks answers by them. */
export const askScript = (own: Operation, owner: unknown, args: readonly unknown[]) =>
  new Promise<unknown>((resolve, reject) => {
    const returned = Reflect.apply(own, owner, [...args, resolve, reject]);
    if (own.length <= args.length) Promise.resolve(returned).then(resolve, reject);
    else if (returned instanceof Promise) returned.catch(reject);
  });

/** An operation of a script as the application calls it. */
function standIn(own: Operation, owner: object, name: PropertyKey): Operation {
  return (...args) =>
    inTime(name, async () => {
      const faces = args.map((it) => faceOf(it));
      const answer = await askScript(own, faceOf(owner), faces);
      return rowLists.has(name) ? firstRow(answer) : answer;
    });
}

/** A member of the application, or what a script has put in its place. */
export function published(owner: object, name: PropertyKey): unknown {
  const member: unknown = Reflect.get(owner, name);
  if (!isObject(member)) return member;
  return replacements.get(member) ?? faceOf(isReplaceable(member) ? member.standard : member, name);
}

/** Puts a script's own operation in place of one. It fails where the application would go on without it. */
export function replace(owner: object, name: PropertyKey, own: unknown): boolean {
  const member: unknown = Reflect.get(owner, name);
  if (isReplaceable(member) && isOperation(own)) {
    member.current = standIn(own, owner, name);
    replacements.set(member, own);
    return true;
  }
  if (typeof member === 'function') throw new Unchangeable(`${String(name)} can't be replaced`);
  if (isOperation(own)) replacements.set(own, own);
  return put(owner, name, own);
}

/** Else a script would go on as if it had changed what it can only read. */
function put(owner: object, name: PropertyKey, value: unknown): true {
  if (!Reflect.set(owner, name, value)) throw new Unchangeable(`${String(name)} can't be changed`);
  return true;
}

/** Its own channels name it as their sender. */
function documentFace(document: object): object {
  const channels = new WeakMap<object, unknown>();
  const face: object = new Proxy(document, {
    get(_, name) {
      const member: unknown = Reflect.get(document, name);
      if (isChannel(member)) {
        if (!channels.has(member)) channels.set(member, channelFace(member, face));
        return channels.get(member);
      }
      if (!isOperation(member)) return member;
      return replacements.get(member) ?? lineFace(member, name);
    },
    set(_, name, own) {
      if (!isOperation(own)) return put(document, name, own);
      const called: Operation = function (...args) {
        const lines = (this as BaseDocument).stok_listesi;
        const [first, ...more] = args;
        let given = first;
        if (TAKE_A_LINE.has(name)) given = lines.indexOf(first as never);
        else if (name === CHECKS_STOCK) given = toScript(first as StokDurumu);
        const answer = Reflect.apply(own, faceOf(this), [given, ...more]);
        // A completion may wait for a payment, and could be paid for after it was given up.
        const mayTakeLong = name === 'evrakTamamla' || !(answer instanceof Promise);
        return mayTakeLong ? answer : inTime(name, () => answer);
      };
      replacements.set(called, own);
      return put(document, name, called);
    },
  });
  return face;
}

const lineFaces = new WeakMap<Operation, Operation>();

function lineFace(operation: Operation, name: PropertyKey): Operation {
  const plain = faceOf(operation, name) as Operation;
  if (!TAKE_A_LINE.has(name) && name !== FINDS_A_LINE && name !== CHECKS_STOCK) return plain;
  const known = lineFaces.get(operation);
  if (known) return known;
  const face: Operation = function (first, ...more) {
    const { stok_listesi } = originalOf(this) as BaseDocument;
    if (name === FINDS_A_LINE)
      return stok_listesi.indexOf(Reflect.apply(plain, this, [first]) as never);
    if (name === CHECKS_STOCK) {
      return Reflect.apply(plain, this, [fromScript(first as { stok: object }), ...more]);
    }
    const line = typeof first === 'object' ? first : stok_listesi[Number(first)];
    if (!line) throw new RangeError(`${String(name)}: the document has no line ${first}`);
    return Reflect.apply(plain, this, [line, ...more]);
  };
  lineFaces.set(operation, face);
  return face;
}

function channelFace(channel: Channel<unknown>, owner?: unknown): object {
  const heard = new WeakMap<Operation, (payload: unknown) => void>();
  let sender = owner;
  const subscriber = (fn: unknown) => {
    if (typeof fn !== 'function') return () => {};
    const own = fn as Operation;
    // A label's outcome stands in the sender's place.
    const hear =
      heard.get(own) ??
      ((payload: unknown) =>
        channel === (onEtiketPrintEvent as unknown) ? own(payload) : own(sender, payload));
    heard.set(own, hear);
    return hear;
  };
  return {
    subscribe: (fn: unknown) => typeof fn === 'function' && channel.subscribe(subscriber(fn)),
    unsubscribe: (fn: unknown) => channel.unsubscribe(subscriber(fn)),
    singleSubscribe: (fn: unknown) => channel.singleSubscribe(subscriber(fn)),
    publish(from: unknown, payload?: unknown) {
      sender = from;
      try {
        channel.publish(channel === (onEtiketPrintEvent as unknown) ? from : payload);
      } finally {
        sender = owner;
      }
    },
  };
}

/**
 * A class of documents: what a script puts on its prototype holds for every document that is opened. `new` answers
 * with what `make` does.
 */
export function classFace<Args extends unknown[]>(
  type: abstract new (...args: never) => BaseDocument,
  make: (...args: Args) => BaseDocument,
  members: Readonly<Record<string, unknown>> = {},
): new (
  ...args: Args
) => object {
  function face(...args: Args) {
    return faceOf(make(...args));
  }
  const isOne = (it: unknown) => originalOf(it) instanceof type;
  Object.defineProperty(face, Symbol.hasInstance, { value: isOne });
  for (const [name, member] of Object.entries({ ...members, prototype: type.prototype })) {
    Object.defineProperty(face, name, { value: faceOf(member, name) });
  }
  originals.set(face, type);
  return face as never;
}

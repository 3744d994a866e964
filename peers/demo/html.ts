/** Markup that is safe to send. Only `html` makes it. */
class Markup {
  readonly #text: string;
  constructor(text: string) {
    this.#text = text;
  }
  toString(): string {
    return this.#text;
  }
}
export type Html = Markup;

/** `false`, `null` and `undefined` draw nothing. */
export type Content = Html | string | number | false | null | undefined | readonly Content[];

function draw(content: Content): string {
  if (content instanceof Markup) return content.toString();
  if (Array.isArray(content)) return content.map(draw).join('');
  if (content === false) return '';
  return String(content ?? '').replace(/[&<>"']/g, (sign) => `&#${sign.charCodeAt(0)};`);
}

/** Escapes every value that is no markup itself. Attributes must stand in quotes. */
export const html = (parts: TemplateStringsArray, ...values: Content[]): Html =>
  new Markup(parts.map((part, i) => part + draw(values[i])).join(''));

/*
 * Draws the whole page from the sections it is given: a link in the navigation and a block in the
 * main part for each. The script it loads fetches this same page again and swaps sections by their
 * id.
 */
import type { Section } from '../standIn';
import { type Html, html } from './html';
import { button } from './pieces';

/**
 * 'Service link' becomes `service-link`. Two titles that give the same id would share one link
 * target and be confused when the page refreshes.
 */
const idOf = (title: string) => title.toLowerCase().replace(/\W+/g, '-');

export const page = (sections: readonly Section[]): Html => html`<!doctype html>
<html lang="en">
  <head>
    <meta charset="utf-8">
    <meta name="viewport" content="width=device-width, initial-scale=1">
    <title>Korvend demo</title>
    <link rel="icon" href="/icon.svg">
    <link rel="stylesheet" href="/_demo/page.css">
    <script type="module" src="/_demo/live.js"></script>
  </head>
  <body>
    <header>
      <h1>Korvend demo</h1>
      <a href="/" target="_blank">Open the terminal</a>
      ${button('Back to the first day', 'reset')}
    </header>
    <nav>${sections.map(({ title }) => html`<a href="#${idOf(title)}">${title}</a>`)}</nav>
    <main>${sections.map(
      ({ title, content }) =>
        html`<section id="${idOf(title)}"><h2>${title}</h2>${content}</section>`,
    )}</main>
  </body>
</html>`;

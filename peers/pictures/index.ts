import { createItem } from '../backOffice/data/items';
import type { StandIn } from '../standIn';
import { drawItem } from './draw';

const FOLDER = '/resimler/';

/** Where an item's picture is. Some have none and some a dead address, as in any real range. */
export function pictureOf(no: number): string {
  if (no % 37 === 16) return '';
  return `${FOLDER}${no % 53 === 18 ? 'silinmis' : no}.svg`;
}

/** The web server that holds the wholesaler's pictures. */
export const createPictures = (): StandIn => ({
  routes: {
    [FOLDER]: async ({ url = '' }, response) => {
      const no = /^(\d{1,7})\.svg$/.exec(url.slice(FOLDER.length))?.[1];
      if (no === undefined) return void response.writeHead(404).end();
      response.writeHead(200, {
        'content-type': 'image/svg+xml',
        'cache-control': 'max-age=604800',
      });
      response.end(drawItem(createItem(Number(no), () => 0)));
    },
  },
  reset() {},
});

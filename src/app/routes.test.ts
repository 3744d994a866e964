import { expect, test } from 'vitest';
import { app_routes, modulePath } from './routes';

test('every route has its screen, and every screen its route', () => {
  const screens = import.meta.glob([
    '../zpages/**/*.ts',
    '!../zpages/**/{operations,texts,*.*}.ts',
  ]);
  expect(app_routes.map(modulePath).sort()).toEqual(Object.keys(screens).sort());
});

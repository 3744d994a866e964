/*
 * Compares the routes that bring no screen of their own with the modules found under zpages, in
 * both directions.
 */
import { expect, test } from 'vitest';
import { app_routes, modulePath } from './routes';

test('every route has its screen, and every screen its route', () => {
  const screens = import.meta.glob(['../zpages/**/*.ts', '!../zpages/**/{texts,*.*}.ts']);
  const withModule = app_routes.filter(({ screen }) => !screen);
  expect(withModule.map(modulePath).sort()).toEqual(Object.keys(screens).sort());
});

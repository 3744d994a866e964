/** Made by `vitest.config.ts`. */
declare module '*/jobs?own-modules' {
  export const databaseJobs: typeof import('./jobs').databaseJobs;
}

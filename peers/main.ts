import { join } from 'node:path';
import { createServer } from './server';

const port = Number(process.env.PORT || 8080);

try {
  const { port: used } = await createServer({
    root: join(import.meta.dirname, '../terminal'),
    port,
  });
  console.log(`Korvend: http://localhost:${used}`);
} catch (error) {
  const { code, message } = error as NodeJS.ErrnoException;
  console.error(
    code === 'EADDRINUSE'
      ? `Port ${port} is taken. Choose another one with the PORT variable.`
      : message,
  );
  process.exit(1);
}

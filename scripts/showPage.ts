import { createServer } from 'vite';

/* Serves one of the pages in `src/ui` that show the app's components, and updates it when their code changes. */

const path = `/src/ui/${process.argv[2]}/`;
const server = await createServer({ server: { open: path }, logLevel: 'warn' });
await server.listen();
const [address] = server.resolvedUrls?.local ?? [];
console.log(`Open ${new URL(path, address)}. Press Ctrl-C to stop.`);

import { createServer } from 'vite';

/** Serves one of the pages in `src/ui` that show the app's parts, and follows their sources. */
const path = `/src/ui/${process.argv[2]}/`;
const server = await createServer({ server: { open: path }, logLevel: 'warn' });
await server.listen();
const [address] = server.resolvedUrls?.local ?? [];
console.log(`Open ${new URL(path, address)} and end with Ctrl-C.`);

import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';

// A program for `http.test.ts`: a small cloud, in which each path says how it is answered. It sends its port to the test.
// As a separate process, it still answers while the test blocks its own.

const cloud = createServer(({ url }, response) => {
  if (url === '/answers-after-300-ms') setTimeout(() => response.end('hello'), 300);
  if (url === '/never-answers') return;
  if (url === '/sound-behind-login-page')
    response.writeHead(200, { 'Content-Type': 'text/html' }).end('Please log in to the hotel’s Wi-Fi');
});
cloud.listen(0, '127.0.0.1', () => process.send!((cloud.address() as AddressInfo).port));
process.on('disconnect', () => process.exit()); // the test has ended

import { createServer } from 'node:http';
import { parentPort } from 'node:worker_threads';

/*
 * A cloud that runs in a thread of its own, so that it still answers while the phone's thread is blocked. Each path says how
 * it is answered. The thread that starts the cloud receives its port as a message.
 *
 * This is JavaScript, because Node.js can't load TypeScript in a new thread.
 */

const cloud = createServer(({ url }, response) => {
  if (url === '/answers-after-300-ms') setTimeout(() => response.end('hello'), 300);
  if (url === '/never-answers') return;
  if (url === '/sound-behind-login-page')
    response.writeHead(200, { 'Content-Type': 'text/html' }).end('Please log in to the hotel’s Wi-Fi');
});
cloud.listen(0, '127.0.0.1', () => parentPort.postMessage(cloud.address().port));

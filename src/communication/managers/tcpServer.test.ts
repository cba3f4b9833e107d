import { expect, it, vi } from 'vitest';
import { listenTcp, type TcpServer } from '#/platform/tcp';
import { getTcpServer } from './tcpServer';

vi.mock('#/platform/tcp', () => ({ listenTcp: vi.fn() }));

// First-generation lamps connect to this server. The app opens it at its start, and whenever the user returns to the app.
it('if the server for lamps can’t be opened, the app tries again the next time', async () => {
  const server: TcpServer = { port: 3333, onClose: () => () => {}, close: async () => {} };
  vi.mocked(listenTcp).mockRejectedValueOnce(new Error('The port is in use')).mockResolvedValue(server);
  const accept = () => {};

  expect(await getTcpServer(accept)).toBeUndefined();
  expect(await getTcpServer(accept)).toBe(server);
});

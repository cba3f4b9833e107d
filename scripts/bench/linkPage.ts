import { ClientVariants } from '../../src/communication/clients/clientOptions';
import { LocalTcpClient } from '../../src/communication/clients/LocalTcpClient';
import { aesDecrypt, aesEncrypt } from '../../src/communication/framing/aes';
import { envelope, extract, PacketType, pad } from '../../src/communication/framing/packet';
import { provideStore, type StoreState } from '../../src/core/store/storeAccess';
import { connectTcp } from '../../src/platform/tcp';

const pauseFor = (time: number) => new Promise((resolve) => setTimeout(resolve, time));

/** The page's part of the measurements in `encryptedLink.ts`. */
export const linkPage = {
  /** Sends state changes that contain the time at which they were sent. */
  async sendStates(host: string, port: number, aesKey: string, count: number, pause: number): Promise<void> {
    provideStore({
      getState: () => ({ account: { user: {} } }) as StoreState,
      dispatch: (action) => action,
      subscribe: () => () => {},
    });
    const client = new LocalTcpClient({
      variant: ClientVariants.LOCAL_TCP,
      device: { localDeviceId: 'bench', productId: '@tovra.lighting.cw-ww.e27', aesKey },
      nativeClient: await connectTcp({ host, port }),
      wsClient: { emit: () => {} },
      onDisconnect: () => {},
      ipAddress: host,
      initialSendingIV: new Uint8Array(16),
      initialReceivingIV: new Uint8Array(16),
    });
    for (let i = 0; i < count; i++) {
      const sentAt = performance.timeOrigin + performance.now();
      await client.send({ type: 'request', status: 'on', brightness: { percentage: 50 }, sentAt });
      await pauseFor(pause);
    }
    client.release();
  },

  /** Returns how many milliseconds it takes to pack, encrypt, unpack and decrypt each batch of messages. */
  async packetTimes(text: string, aesKey: string, batches: number, batchSize: number): Promise<number[]> {
    const times: number[] = [];
    let sendingIV: Uint8Array = new Uint8Array(16);
    let receivingIV: Uint8Array = new Uint8Array(16);
    for (let batch = 0; batch < batches; batch++) {
      const start = performance.now();
      for (let i = 0; i < batchSize; i++) {
        const encrypted = await aesEncrypt(pad(text), aesKey, sendingIV);
        const { data } = extract(envelope(encrypted.data, PacketType.ENCRYPTED));
        const decrypted = await aesDecrypt(data, aesKey, receivingIV);
        sendingIV = encrypted.iv;
        receivingIV = decrypted.iv;
      }
      times.push(performance.now() - start);
    }
    return times;
  },
};

import { bytesToHex, concatBytes, utf8ToBytes } from '@noble/ciphers/utils.js';
import { envelope, extract, PacketType } from '#/communication/framing/packet';
import { listDevicesInUse } from '#/communication/managers/isStillInUse';
import { MessageType } from '#/communication/messages/commands';
import { TCPS_LISTEN_PORT } from '#/communication/ports';
import { getMqttEndpoint, getMqttEndpointPort } from '#/core/environment';
import { logS } from '#/core/logging/log';
import { describeFailure } from '#/core/requests/request';
import { sleep } from '#/core/time';
import { ErrorCodes } from '#/devices/errorCodes';
import { getDeviceTimeZone } from '#/devices/timeZones/getDeviceTimeZone';
import { connectTcp, type TcpSocket } from '#/platform/tcp';
import { type ScanResults, scanResultsSchema } from '../deviceAnswers';
import { enforceWifiUsage, findDeviceNetwork, joinDeviceNetwork, waitForOtherNetwork } from '../deviceWifi';
import type { OnboardingContext } from '../onboardingContext';
import { onboardingSocketManager } from '../onboardingSocketManager';
import { onboardingTimeouts } from '../onboardingTimeouts';
import type { Step } from './Step';

/** The address that every device has in its own Wi-Fi. */
const AP_NETWORK_ADDRESS = '10.42.42.10';

/**
 * Joins the Wi-Fi of the nearest new device, or of the device whose setup is being retried. Also returns the home's
 * devices that are in use, because the phone can't check them from that Wi-Fi.
 */
export const connectAP: Step<Pick<OnboardingContext, 'advertisedName' | 'devicesInUse'>> = async (
  { retriedDeviceId, rejectedNames },
  signal,
) => {
  await sleep(onboardingTimeouts.beforeAttempt);
  signal.throwIfAborted();
  const ssid = await findDeviceNetwork(retriedDeviceId, rejectedNames);
  if (!ssid) throw new Error('no devices found');
  const devicesInUse = await listDevicesInUse();
  signal.throwIfAborted();
  await joinDeviceNetwork(ssid);
  return { advertisedName: ssid, devicesInUse };
};

export const startEnforceWifi: Step = () => enforceWifiUsage(true);
export const stopEnforceWifi: Step = () => enforceWifiUsage(false);

export const createTCPSocket: Step = async ({ skipAP, virtualDeviceIP = '' }, signal) => {
  await sleep(onboardingTimeouts.beforeAttempt);
  signal.throwIfAborted();
  onboardingSocketManager.destroyPreviousSocket();
  const host = skipAP ? virtualDeviceIP : AP_NETWORK_ADDRESS;
  try {
    const socket = await connectTcp({ host, port: TCPS_LISTEN_PORT, tls: true });
    if (signal.aborted) socket.destroy();
    else onboardingSocketManager.setSocket(socket);
  } catch (error) {
    logS('onboarding', 'tcp socket', describeFailure(error).message);
    throw error;
  }
};

/** Resolves to the first message of the device, which may arrive in several pieces. */
async function readMessage(socket: TcpSocket): Promise<unknown> {
  const stops: (() => void)[] = [];
  try {
    const text = await new Promise<string>((resolve, reject) => {
      const fail = (reason: string) => reject(new Error(reason));
      const timer = setTimeout(fail, onboardingTimeouts.deviceAnswer, ErrorCodes.DEVICE_TIMEOUT);
      let received: Uint8Array = new Uint8Array();
      stops.push(
        () => clearTimeout(timer),
        socket.onClose((error) => fail(error?.message ?? 'The device has closed the link')),
        socket.onData((chunk) => {
          received = concatBytes(received, chunk);
          const { isComplete, type, data } = extract(received);
          if (!isComplete) return;
          if (type === PacketType.PLAIN) resolve(new TextDecoder().decode(data));
          else fail(ErrorCodes.MESSAGE_TYPE);
        }),
      );
    });
    return JSON.parse(text);
  } finally {
    for (const stop of stops) stop();
  }
}

const send = (socket: TcpSocket, message: object): Promise<void> =>
  socket.write(envelope(JSON.stringify(message)));

/** Requests the device's data and the networks in its range. */
export const getDeviceInfo: Step<ScanResults> = async () => {
  const { socket } = onboardingSocketManager;
  if (!socket) throw new Error(ErrorCodes.NO_SOCKET);
  try {
    const [answer] = await Promise.all([readMessage(socket), send(socket, { type: MessageType.SCAN_WIFI })]);
    return scanResultsSchema.parse(answer);
  } catch (error) {
    socket.destroy();
    throw error;
  }
};

const toHex = (text: string): string => bytesToHex(utf8ToBytes(text));

/**
 * Sends the device its keys and the home network's credentials. The device doesn't answer, because it leaves its own
 * Wi-Fi to join the home network.
 */
export const sendConfigureData: Step = async ({ accessToken, aesKey, ssid, password }) => {
  const { socket } = onboardingSocketManager;
  if (!socket) throw new Error('Socket not available for sending data.');
  await send(socket, {
    type: MessageType.CONFIGURE,
    backend_url: await getMqttEndpoint(),
    backend_port: await getMqttEndpointPort(),
    access_token: accessToken,
    aes_key: aesKey,
    ssid: toHex(ssid),
    password: toHex(password),
    timezone: getDeviceTimeZone(),
  });
};

/** Waits until the phone is back in its own network. Resolves to whether that happened in time. */
export const checkNetwork: Step<boolean> = async (_context, signal) => {
  const isHome = await waitForOtherNetwork(onboardingTimeouts.networkChange, signal);
  if (isHome) await sleep(onboardingTimeouts.networkStart);
  return isHome;
};

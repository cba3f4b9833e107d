import {
  onboardingDeviceRestServerTracker,
  RestServerConnectionState,
} from '#/communication/setUp/onboardingDeviceRestServerTracker';
import { onboardingProvisioner } from '#/communication/setUp/onboardingProvisioner';
import { getMqttEndpoint, getMqttEndpointPort } from '#/core/environment';
import { logger } from '#/core/logging/logger';
import { describeFailure } from '#/core/requests/request';
import { dispatch, getState } from '#/core/store/storeAccess';
import { sleep } from '#/core/time';
import { connectionActions } from '#/devices/connectionsSlice';
import { getDeviceById } from '#/devices/devicesSlice';
import { ErrorCodes } from '#/devices/errorCodes';
import { SSID_PREFIX } from '#/devices/ssidPrefix';
import { getDeviceTimeZone } from '#/devices/timeZones/getDeviceTimeZone';
import { i18n } from '#/i18n/i18n';
import { getBuildSetting } from '#/platform/buildSettings';
import { type BluetoothDevice, espIdf } from '#/platform/espIdf';
import { CUSTOM_TOAST_VARIANTS, type ToastVariant } from '#/ui/alerts/toastVariants';
import { createTimeout } from '../createTimeout';
import {
  addressAnswerSchema,
  type DeviceIdent,
  identAnswerSchema,
  networkListSchema,
  type SeenNetwork,
} from '../deviceAnswers';
import { findDeviceNetwork } from '../deviceWifi';
import type { OnboardingContext, OnboardingServices } from '../onboardingContext';
import { onboardingTimeouts } from '../onboardingTimeouts';
import type { Step } from './Step';

/** Devices only accept apps that have this secret. */
const PROOF_OF_POSSESSION = getBuildSetting('PROOF_OF_POSSESSION') ?? '';

const TAG = 'ONBOARDING';

/**
 * Resolves to a new device, or to undefined if none is found. A device from `rejectedNames` only counts if no other
 * device is waiting to be set up, with or without Bluetooth. Rejects if the phone can't scan.
 */
export const bleScan: Step<BluetoothDevice | undefined> = async ({ rejectedNames }) => {
  await espIdf.create();
  const found = await espIdf.scanBleDevices(SSID_PREFIX);
  const other = found.find(({ name }) => !rejectedNames.includes(name));
  if (other || found.length === 0) return other;
  const network = await findDeviceNetwork('', rejectedNames);
  return network && !rejectedNames.includes(network) ? undefined : found[0];
};

const showMessage = ({ showToast }: OnboardingServices, type: ToastVariant, textKey: string): void =>
  showToast({ type, text1: i18n.t(textKey), text2: '' });

export const connectBleDevice: Step = async (context) => {
  dispatch(connectionActions.setOnboardingMode('running'));
  try {
    await espIdf.connectToBLEDevice(context.bleUuid);
    showMessage(context, CUSTOM_TOAST_VARIANTS.SUCCESS, 'onboarding:bluetooth_connected');
  } catch (error) {
    showMessage(context, CUSTOM_TOAST_VARIANTS.ERROR, 'onboarding:bluetooth_connect_error');
    throw error;
  }
};

export const setAndGetProofOfPossession: Step = async (context) => {
  try {
    await espIdf.setProofOfPossession(PROOF_OF_POSSESSION);
    await espIdf.getProofOfPossession();
  } catch (error) {
    showMessage(context, CUSTOM_TOAST_VARIANTS.ERROR, 'onboarding:bluetooth_pop_error');
    throw error;
  }
};

/** Rejects if an answer takes too long. A device that connects but never answers must not block other setups. */
const withTimeout = <Answer>(answer: Promise<Answer>): Promise<Answer> =>
  Promise.race([answer, rejectAfterTimeout()]);

async function rejectAfterTimeout(): Promise<never> {
  const isOver = createTimeout(onboardingTimeouts.bluetoothAnswer);
  while (!isOver()) await sleep(onboardingTimeouts.deviceCheck);
  throw new Error(ErrorCodes.DEVICE_TIMEOUT);
}

/** Resolves to undefined if the device doesn't identify itself. */
export const getDeviceIdent: Step<DeviceIdent | undefined> = async () =>
  identAnswerSchema.parse(JSON.parse(await withTimeout(espIdf.sendCustomData('pmr-id', 'identify')))).ident;

export const scanNetworks: Step<SeenNetwork[]> = async () =>
  networkListSchema.parse(await withTimeout(espIdf.scanNetworks()));

/** Sends the device its keys. The home network's credentials are sent separately. */
export const provisionCustomData: Step = async ({ accessToken, aesKey }) => {
  const data = {
    backend_host: await getMqttEndpoint(),
    backend_port: await getMqttEndpointPort(),
    access_token: accessToken,
    aes_key: aesKey,
    timezone: getDeviceTimeZone(),
  };
  await withTimeout(espIdf.sendCustomData('pmr-data', JSON.stringify(data)));
};

/** Sends the device the home network's credentials, and doesn't wait until the device has joined the network. */
export const provisionCredentials: Step = async (context) => {
  onboardingProvisioner.subscribeProvisioningEvent();
  onboardingProvisioner.setProvisioningSuccessCallback(() => void connectAtHome(context));
  espIdf
    .provisionNetwork(context.ssid, context.password)
    .catch((error) => logger.error(TAG, 'provisionNetwork', describeFailure(error)));
};

/**
 * Connects to a device that has joined the home network. The device reports its address over Bluetooth, and accepts
 * connections as soon as its server is running.
 */
async function connectAtHome(context: OnboardingContext): Promise<void> {
  const { device, accessToken, addNewRestClient, runRestConnectionDiscoveryInterval } = context;
  const { skipHealthCheck, startHealthCheck, getServerState } = onboardingDeviceRestServerTracker;
  try {
    const { ip } = addressAnswerSchema.parse(JSON.parse(await espIdf.sendCustomData('pmr-ip', 'ip')));
    if (!ip) return skipHealthCheck();
    logger.log(TAG, 'IP IN RESPONSE(pmr-ip)==>', ip);
    await startHealthCheck(accessToken, ip);
    const record = getDeviceById(device.unit_id)(getState());
    // Another setup may have given the device new keys in the meantime.
    if (record?.accessToken !== accessToken) return;
    // The device hasn't answered yet. It may be slow, or it may have been switched off again.
    if (getServerState() !== RestServerConnectionState.CONNECTED)
      return runRestConnectionDiscoveryInterval(device.unit_id, 'onboarding');
    logger.log(TAG, 'new client generating....', ip);
    await addNewRestClient(record, ip, { skipIfAlreadyConnected: true });
  } catch (error) {
    logger.error(TAG, 'Error in provisioning success callback:', describeFailure(error));
    skipHealthCheck();
  }
}

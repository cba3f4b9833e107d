import { phoneEvents } from './phoneLink';

/**
 * Reports the progress of a device's Wi-Fi setup over Bluetooth LE, as a status number of the phone's provisioning
 * module.
 */
export const provisioningEvents = phoneEvents.provisioning;

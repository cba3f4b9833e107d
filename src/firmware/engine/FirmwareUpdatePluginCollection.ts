import { type Connection, ConnectionType } from '#/communication/connections/connection';
import type { DeviceMessage, SendOptions } from '#/communication/messages/deviceMessage';
import { sleep } from '#/core/time';
import { UpdateState } from '#/devices/devicesSlice';
import { BaseFirmwareUpdatePlugin } from './BaseFirmwareUpdatePlugin';

export class ESPFirmwareUpdatePlugin extends BaseFirmwareUpdatePlugin {
  readonly target = 'esp';

  protected startInstallation(connection: Connection, link: string) {
    return this.updateDeviceFirmware(connection, link);
  }
}

/** How long the cloud may take to refuse a command. After that, the update counts as running. */
const REFUSAL_MS = 5_000;

/** Updates older boards. They accept the command and then send nothing until they run the new version. */
export class W600FirmwareUpdatePlugin extends BaseFirmwareUpdatePlugin {
  readonly target = 'w600';

  protected async startInstallation(connection: Connection, link: string) {
    const outcome = this.updateDeviceFirmware(connection, link);
    const isOverCloud = connection.type === ConnectionType.cloud;
    const refusal = isOverCloud && (await Promise.race([outcome, sleep(REFUSAL_MS)]));
    return refusal || { updateState: UpdateState.Installing };
  }
}

/** Updates a device's second chip. The options can specify an HTTP path for this (`httpRequestConfig`). */
export class MCUFirmwareUpdatePlugin extends BaseFirmwareUpdatePlugin {
  readonly target = 'mcu';

  protected async startInstallation({ client }: Connection, url: string, options?: SendOptions) {
    const answer = (await client?.send({ url }, options)) as DeviceMessage | undefined;
    return { updateState: answer?.result === 'success' ? UpdateState.Installed : UpdateState.Error };
  }
}

export class FirmwareUpdatePluginCollection {
  readonly plugins: readonly BaseFirmwareUpdatePlugin[] = [
    new MCUFirmwareUpdatePlugin(),
    new ESPFirmwareUpdatePlugin(),
    new W600FirmwareUpdatePlugin(),
  ];

  getPlugin(target: string): BaseFirmwareUpdatePlugin | undefined {
    return this.plugins.find((plugin) => plugin.canExecute(target));
  }
}

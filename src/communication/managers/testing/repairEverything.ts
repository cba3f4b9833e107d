import type { PretendHome } from './PretendHome';

/** Brings the phone home, and makes every device work without delays. The cloud stays as it is. */
export function repairEverything(home: PretendHome): void {
  home.delay = () => 0;
  home.joinWifi('Home');
  for (const device of home.devices.values()) {
    device.isServing = true;
    device.answersAtHome = true;
    home.plugIn(device);
  }
}

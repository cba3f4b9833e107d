import { create } from 'zustand';
import { appService } from '#/core/requests/appService';

const PROBE_INTERVAL_MS = 2_000;

interface CloudHealth {
  /** False while the cloud is down, as far as the app knows. */
  isConnected: boolean;
  setIsConnected(isConnected: boolean): void;
}

export const useCloudHealthCheckStore = create<CloudHealth>()((set) => ({
  isConnected: true,
  setIsConnected: (isConnected) => set({ isConnected }),
}));

/** Probes the cloud at regular intervals until it answers. */
class CloudHealthCheck {
  private interval: ReturnType<typeof setInterval> | undefined;
  private probes = 0;
  /** The results of all probes up to this number are ignored. */
  private settledProbe = 0;

  start(): void {
    this.stop();
    this.settledProbe = this.probes;
    this.interval = setInterval(() => void this.probe(), PROBE_INTERVAL_MS);
  }

  /** Unlike `start`, this doesn't postpone the next probe if it is called repeatedly. */
  startUnlessRunning(): void {
    if (!this.interval) this.start();
  }

  stop(): void {
    clearInterval(this.interval);
    this.interval = undefined;
  }

  hasConnection(): Promise<boolean> {
    return appService.checkInternetConnection();
  }

  private async probe(): Promise<void> {
    const probe = ++this.probes;
    const isConnected = await this.hasConnection();
    if (probe <= this.settledProbe) return;
    this.settledProbe = probe;
    useCloudHealthCheckStore.getState().setIsConnected(isConnected);
    if (isConnected) this.stop();
    else if (!this.interval) this.start(); // a later probe has detected a new outage
  }
}

export const cloudHealthCheck = new CloudHealthCheck();

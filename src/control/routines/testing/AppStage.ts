import { applyCloudSettings } from '#/communication/cloud/sync/applySettings';
import { homeSync } from '#/communication/cloud/sync/sharedLists';
import { openTestHome, type TestHome } from '../../testing/openTestHome';
import { RoutineQueueWorker } from '../RoutineQueueWorker';
import { breakCloud, letCloudReturn } from './cloudOfTest';

/**
 * The app on this phone, without screens. It is 12:00. Subclasses have a method for each event, so that tests read like
 * a report of what happened.
 */
export class AppStage {
  protected readonly app: TestHome = openTestHome();
  protected worker = new RoutineQueueWorker();

  async seconds(count: number): Promise<void> {
    await this.app.pass(1000 * count);
  }

  async minutes(count: number): Promise<void> {
    await this.app.pass(60_000 * count);
  }

  cloudGoesDown(): void {
    breakCloud();
  }

  /** From now on, the cloud answers again. It has no news. */
  cloudComesBack(): void {
    letCloudReturn({});
  }

  async close(): Promise<void> {
    this.worker.stop();
    this.app.close();
    await forgetSync();
  }
}

/** The sync remembers failed reads and unsaved changes until it has read the cloud. The next test must not find them. */
async function forgetSync(): Promise<void> {
  const home = openTestHome();
  applyCloudSettings({ routines: [], timers: [] });
  await homeSync.run();
  home.close();
}

import { documents } from '#/platform/documents';
import { getSoundPath } from '../downloadedFiles';
import { appService } from '../requests/appService';
import type { NatureSound } from './AppConfig';

export async function downloadMissingSound({ id, soundURL }: NatureSound): Promise<void> {
  const path = getSoundPath(String(id));
  if (!(await documents.exists(path))) await appService.downloadResourceFile(soundURL, path);
}

import { Label } from '#/ui/Label';
import { useAppVersion } from './useAppVersion';

export const Version = () => <Label secondary text={`version: ${useAppVersion()}`} />;

/*
 * Takes its title and the full text of its bullets from the `music_sync` translations, the bullets
 * as one text.
 */
import { useTranslation } from 'react-i18next';
import { BulletCoreList, BulletList, BulletListTitle } from './BulletList';

export function MusicSyncWelcomeExplanation() {
  const { t } = useTranslation();
  return (
    <BulletList>
      <BulletListTitle title={t('music_sync:welcome_screen_info_title')} />
      <BulletCoreList fullText={t('music_sync:welcome_screen')} />
    </BulletList>
  );
}

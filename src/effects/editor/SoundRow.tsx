import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import type { NatureSound } from '#/core/appConfig/AppConfig';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { Select, UtilClose } from '#/icons';
import { Label } from '#/ui/Label';
import { ListItem } from '#/ui/ListItem';
import { getSoundTitle } from '#/ui/sounds/natureSoundPlayer';
import { Touchable } from '#/ui/Touchable';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';

interface SoundRowProps {
  sound?: NatureSound;
  onChange(sound?: NatureSound): void;
}

/** Lets the user choose or remove an effect's nature sound. */
export function SoundRow({ sound, onChange }: SoundRowProps) {
  const { t } = useTranslation();
  const [styles, { text, button, primary }] = useTheme(sheet);
  const choose = () =>
    navigate(ModalRoute.SELECT_SOUNDS, { selectedSound: sound, handleAudioAction: onChange });
  return (
    <View>
      <ListItem
        label={sound ? t('nature_sound:sound') : t('nature_sound:add_sound')}
        rightElement={
          sound ? (
            <Label small text={getSoundTitle(sound)} numberOfLines={1} style={styles.title} />
          ) : (
            <Select iconColor={text} />
          )
        }
        onPress={choose}
      />
      {sound && (
        <Touchable
          accessibilityLabel={`${t('common:remove')} ${getSoundTitle(sound)}`}
          onPress={() => onChange(undefined)}
          reach={8}
          style={styles.clear}
        >
          <UtilClose size={28} iconColor={button.text} backgroundColor={primary} />
        </Touchable>
      )}
    </View>
  );
}

const sheet = createThemedStyles(({ size }) => ({
  title: { marginRight: 36, flexShrink: 1 },
  clear: { position: 'absolute', top: 0, bottom: 0, right: size.l, justifyContent: 'center' },
}));

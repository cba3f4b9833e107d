/*
 * Shows a bottom sheet with a row for "no case" and a card for each skin, and stores the choice in
 * the device record. The ticks are derived from that record instead of local state, so a press
 * shows its effect once the parent passes the updated device. The parent also owns whether the
 * sheet is open. A press therefore just starts a timer that asks the parent to close it.
 */
import { useEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { Image, View } from 'react-native';
import { useDispatch } from 'react-redux';
import { LEAF_SKIN, PET_SKIN, WAVE_SKIN } from '#/animations';
import { type DeviceRecord, deviceActions } from '#/devices/devicesSlice';
import { NoImageIcon } from '#/icons';
import { BottomSheet } from '#/ui/BottomSheet';
import { CheckBoxBaseComponent } from '#/ui/CheckBoxBaseComponent';
import { CheckItem } from '#/ui/CheckItem';
import { Header } from '#/ui/Header';
import { Label } from '#/ui/Label';
import { Touchable } from '#/ui/Touchable';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';

/**
 * Marks the first row within this component. It isn't written to the record, because choose
 * replaces it before dispatching.
 */
const NO_SKIN = 'no_skin';
/** How long the sheet stays open after a choice, in milliseconds, so that the user sees what was selected. */
const CLOSING_DELAY = 1200;

/**
 * A name serves as the stored value, the React key and the end of the translation key, so "leaf"
 * is looked up as "device:case_skin:leaf". RightElement also appends the stored name to the name
 * of the purifier's picture. Renaming a skin therefore affects translations, pictures and records
 * that are already stored.
 */
const skins = [
  { name: 'pet', picture: PET_SKIN },
  { name: 'leaf', picture: LEAF_SKIN },
  { name: 'wave', picture: WAVE_SKIN },
];

interface CaseSkinModalProps {
  device: DeviceRecord;
  showPicker: boolean;
  handleClose(): void;
}

/** Lets the user select which printed case the air purifier has. */
export function CaseSkinModal({ device, showPicker, handleClose }: CaseSkinModalProps) {
  const { localDeviceId, name, skin } = device;
  const { t } = useTranslation();
  const [styles, { text }] = useTheme(sheet);
  const dispatch = useDispatch();
  // A record without a skin counts as a choice too, so that the first row is ticked.
  const selected = skin || NO_SKIN;
  const closeTimer = useRef<ReturnType<typeof setTimeout>>(undefined);
  // The cleanup runs when showPicker changes and on unmounting. Without it, a user who chooses a
  // case, closes the sheet after 500 ms and opens it again after 1000 ms would see it close by
  // itself 200 ms later.
  useEffect(() => () => clearTimeout(closeTimer.current), [showPicker]);

  const choose = (chosen: string) => {
    dispatch(deviceActions.updateDevice({ localDeviceId, skin: chosen === NO_SKIN ? '' : chosen }));
    // Restarts the delay, so that the sheet stays open while the user tries several cases. After
    // presses at 0 and 1000 ms, it closes at 2200 ms, not at 1200 ms.
    clearTimeout(closeTimer.current);
    closeTimer.current = setTimeout(handleClose, CLOSING_DELAY);
  };

  return (
    <BottomSheet
      isVisible={showPicker}
      onClose={handleClose}
      label={t('device:case_skin:title')}
      share={0.85}
    >
      <Header overline={name} headline={t('device:case_skin:title')} />
      <CheckItem
        label={t('device:case_skin:none')}
        leftElement={
          <View style={styles.icon}>
            <NoImageIcon iconColor={text} />
          </View>
        }
        value={selected === NO_SKIN}
        onPress={() => choose(NO_SKIN)}
      />
      {skins.map(({ name: skinName, picture }) => {
        const isSelected = skinName === selected;
        return (
          <Touchable
            key={skinName}
            accessibilityRole="checkbox"
            accessibilityState={{ checked: isSelected }}
            onPress={() => choose(skinName)}
            style={[styles.card, isSelected && styles.selected]}
          >
            <Image source={picture} resizeMode="cover" style={styles.picture} />
            <Label
              text={t(`device:case_skin:${skinName}`)}
              style={[styles.name, isSelected && styles.selectedName]}
            />
            <View style={styles.box}>
              <CheckBoxBaseComponent isChecked={isSelected} />
            </View>
          </Touchable>
        );
      })}
    </BottomSheet>
  );
}

/**
 * The styles for the selected card come last in their arrays, so they override the background and
 * text colour. The picture rounds just its upper corners, because the name below it forms the
 * lower edge of the card. The box is taken out of the layout and lies on top of the picture.
 */
const sheet = createThemedStyles(({ primary, black, sliderBackground, text, size }) => ({
  icon: { marginRight: size.m },
  card: {
    borderRadius: size.borderRadius,
    backgroundColor: sliderBackground.active,
  },
  selected: { backgroundColor: primary },
  picture: {
    width: '100%',
    aspectRatio: 1.7,
    borderTopLeftRadius: size.borderRadius,
    borderTopRightRadius: size.borderRadius,
  },
  name: { paddingVertical: size.m, textAlign: 'center', color: text },
  selectedName: { color: black },
  box: { position: 'absolute', top: size.m, right: size.m },
}));

import { useId, useState } from 'react';
import { useTranslation } from 'react-i18next';
import {
  type StyleProp,
  TextInput,
  type TextStyle,
  useWindowDimensions,
  View,
  type ViewStyle,
} from 'react-native';
import { isDevice } from '#/devices/devicesSlice';
import { readFontScale } from '#/platform/fontScale';
import { lineSize } from '#/ui/headlineSize';
import { Label } from '#/ui/Label';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { Fonts } from '#/ui/theme/typography';
import { TILE_SPACING } from '#/ui/tileSpacing';
import type { Entity } from '../../widgets/widgetProps';
import { useRename } from './useRename';

/** Down to this size a long name stands on one line, then it takes more of them. */
const SMALLEST = 14;

interface NameProps {
  entity: Entity;
  style?: StyleProp<ViewStyle>;
}

/** The name of a device, room or group: the headline of its screen, which can be changed where it stands. */
export function Name({ entity, style }: NameProps) {
  const id = isDevice(entity) ? entity.localDeviceId : entity.id;
  return (
    <View accessibilityRole="header" accessibilityLabel={entity.name} style={style}>
      <NameField key={id} entity={entity} />
    </View>
  );
}

function NameField({ entity }: { entity: Entity }) {
  const { t } = useTranslation();
  const [styles, { text }] = useTheme(sheet);
  const rename = useRename(entity);
  const [name, setName] = useState(entity.name ?? '');
  const [wasLeft, setWasLeft] = useState(false);
  // Reports change the record again and again: only another name takes away what is being typed.
  const [stored, setStored] = useState(entity.name);
  if (stored !== entity.name) {
    setStored(entity.name);
    setName(entity.name ?? '');
    setWasLeft(false);
  }
  const problem = findProblem(name);
  const isWrong = wasLeft && problem !== undefined;
  const reason = useId();
  const [width, setWidth] = useState(useWindowDimensions().width - TILE_SPACING);
  // Sizes are those of ordinary texts: the user may have all of them larger.
  const scale = readFontScale();
  const fontSize = Math.max(SMALLEST, lineSize(name, width / scale, Number(Fonts.headline.fontSize)));
  const save = () => {
    if (!problem) rename(name.trim());
  };
  return (
    <>
      <TextInput
        multiline
        submitBehavior="blurAndSubmit"
        value={name}
        onChangeText={(text) => setName(text.replace(/\s*\n\s*/g, ' '))}
        onSubmitEditing={save}
        onBlur={() => {
          setWasLeft(true);
          save();
        }}
        placeholder={t(getPlaceholder(entity))}
        placeholderTextColor={text}
        returnKeyType="done"
        textContentType="name"
        accessibilityLabel={t('spoken:name')}
        {...(isWrong && { 'aria-invalid': true, 'aria-describedby': reason })}
        // A press that the screen around the field got would close the keyboard again.
        onStartShouldSetResponder={() => true}
        onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
        style={[
          styles.field,
          name ? [styles.name, { fontSize, lineHeight: Math.round(fontSize * 1.2) }] : styles.placeholder,
        ]}
      />
      {isWrong && (
        <Label
          secondary
          nativeID={reason}
          text={t(problem)}
          accessibilityRole="alert"
          style={styles.problem}
        />
      )}
    </>
  );
}

function findProblem(name: string): string | undefined {
  const { length } = name.trim();
  if (length === 0) return 'device_group:edit:enter_name';
  return length < 2 ? 'device_group:edit:error_too_short' : undefined;
}

function getPlaceholder(entity: Entity): string {
  if (isDevice(entity)) return 'device:name_input_placeholder';
  return 'icon' in entity ? 'room:edit:room_input_placeholder' : 'device_group:edit:name_input_placeholder';
}

/** As high as its lines. */
const growing = { fieldSizing: 'content' } as TextStyle;

const sheet = createThemedStyles(({ text, accent }) => ({
  field: { ...growing, padding: 0, outlineWidth: 0, color: text },
  name: Fonts.headline,
  placeholder: { ...Fonts.placeholder, minHeight: Fonts.headline.lineHeight },
  problem: { fontSize: 12, color: accent },
}));

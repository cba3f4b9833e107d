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
import { getFittingFontSize } from '#/ui/headlineSize';
import { Label } from '#/ui/Label';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { Fonts } from '#/ui/theme/typography';
import { TILE_SPACING } from '#/ui/tileSpacing';
import type { Entity } from '../../widgets/widgetProps';
import { useRename } from './useRename';

/** The smallest font size. Long names shrink to this size to fit on one line, and wrap if that isn't enough. */
const MIN_FONT_SIZE = 14;

interface NameProps {
  entity: Entity;
  style?: StyleProp<ViewStyle>;
}

/** Shows the name as the headline of the screen, where the user can also edit it. */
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
  const [isTouched, setIsTouched] = useState(false);
  // The record changes with every report, but only a new name may replace what is being typed.
  const [stored, setStored] = useState(entity.name);
  if (stored !== entity.name) {
    setStored(entity.name);
    setName(entity.name ?? '');
    setIsTouched(false);
  }
  const problem = findProblem(name);
  const isInvalid = isTouched && problem !== undefined;
  const errorId = useId();
  const [width, setWidth] = useState(useWindowDimensions().width - TILE_SPACING);
  // Font sizes are multiplied by the user's text scale, so the available width has to be divided by it.
  const scale = readFontScale();
  const fontSize = Math.max(
    MIN_FONT_SIZE,
    getFittingFontSize(name, width / scale, Number(Fonts.headline.fontSize)),
  );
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
          setIsTouched(true);
          save();
        }}
        placeholder={t(getPlaceholder(entity))}
        placeholderTextColor={text}
        returnKeyType="done"
        textContentType="name"
        accessibilityLabel={t('spoken:name')}
        {...(isInvalid && { 'aria-invalid': true, 'aria-describedby': errorId })}
        // Handles presses on the field. Otherwise, the screen behind it would close the keyboard.
        onStartShouldSetResponder={() => true}
        onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
        style={[
          styles.field,
          name ? [styles.name, { fontSize, lineHeight: Math.round(fontSize * 1.2) }] : styles.placeholder,
        ]}
      />
      {isInvalid && (
        <Label
          secondary
          nativeID={errorId}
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

const autoHeight = { fieldSizing: 'content' } as TextStyle;

const sheet = createThemedStyles(({ text, accent }) => ({
  field: { ...autoHeight, padding: 0, outlineWidth: 0, color: text },
  name: Fonts.headline,
  placeholder: { ...Fonts.placeholder, minHeight: Fonts.headline.lineHeight },
  problem: { fontSize: 12, color: accent },
}));

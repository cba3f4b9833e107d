/*
 * Draws the app's buttons in their looks, sizes and states on one page. The table of looks is
 * walked once for each of two sizes, so a new entry shows up in both without further code. Below
 * that come loading buttons, a button with only an icon, chips, a button with a confirmation text,
 * a link and animated icons. The index of the active chip is the only state here; a press on a
 * chip changes it and draws the chips again.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { EditIcon } from '#/icons';
import { AnimatedIcon, AnimatedScaleAndRotateIcon } from '../../AnimatedIcon';
import { Button, type ButtonProps } from '../../Button';
import { ConfirmationButton } from '../../ConfirmationButton';
import { Link } from '../../Link';
import { Row } from '../Row';

/**
 * Each entry pairs a name with the props for one look. The name is the text on the button and also
 * its React key, so it must be unique. The props are spread after `text` and `size`, so an entry
 * that sets one of these overrides the value of its row.
 */
const looks: [string, ButtonProps][] = [
  ['plain', {}],
  ['outline', { outline: true }],
  ['red', { red: true }],
  ['red outline', { red: true, outline: true }],
  ['green', { green: true }],
  ['green outline', { green: true, outline: true }],
  ['text colour', { textColor: true, outline: true }],
  ['disabled', { disabled: true }],
  ['looks disabled', { disabled: true, onlyDisabledStyling: true }],
];

export function Buttons() {
  const { t } = useTranslation();
  // Position of the active chip in its array. It starts at 0, so "time" is active first. A press
  // on "device" stores 2, and then only the third chip gets `isActive`.
  const [chip, setChip] = useState(0);
  return (
    <View style={{ gap: 24 }}>
      {(['m', 's'] as const).map((size) => (
        <Row key={size}>
          {looks.map(([name, look]) => (
            <Button key={name} text={name} size={size} {...look} />
          ))}
        </Row>
      ))}
      <Row>
        <Button text={t('common:save')} loading />
        <Button text={t('common:save')} loading outline />
        <Button text={t('common:save')} loading size="s" />
        <Button icon="data:image/svg+xml,%3Csvg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 14 14'%3E%3Cpath d='M6 0h2v6h6v2H8v6H6V8H0V6h6z'/%3E%3C/svg%3E" />
      </Row>
      <Row>
        {['time', 'sun', 'device'].map((text, index) => (
          <Button
            key={text}
            size="new"
            text={text}
            isActive={index === chip}
            onPress={() => setChip(index)}
          />
        ))}
      </Row>
      <Row>
        <ConfirmationButton
          text={t('common:remove')}
          red
          outline
          confirmationTitle={t('common:remove')}
          confirmationMessage={t('scene:confirm_text')}
        />
        <Link text={t('login:forgot_password') || 'Forgot your password?'} />
      </Row>
      <View style={{ flexDirection: 'row', gap: 24 }}>
        <AnimatedIcon accessibilityLabel="shrinks" reach={8}>
          <EditIcon />
        </AnimatedIcon>
        <AnimatedScaleAndRotateIcon accessibilityLabel="turns" reach={8}>
          <EditIcon />
        </AnimatedScaleAndRotateIcon>
      </View>
    </View>
  );
}

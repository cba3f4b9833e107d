/*
 * Lays out the frame that the editors of an automation's parts share: header, name field, the
 * caller's own fields and the save button. It keeps no state: the name and the permission to save
 * come in as props, and typing, saving and removing go out through callbacks. The title, the
 * paragraph and the text for confirming are looked up in the group `texts`.
 */
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { Button } from '#/ui/Button';
import { Header } from '#/ui/Header';
import { Input } from '#/ui/Input';
import { ModalLayout } from '#/ui/layouts/ModalLayout';
import { preDefinedScreenBehaviorCombinations } from '#/ui/layouts/screenBehavior';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { useEditorHeader } from '../taskEditor/useEditorHeader';

interface PartEditorProps {
  /** The group of texts under "automation", such as "triggers". */
  texts: string;
  /**
   * Already translated, as is `saveText`, unlike `texts`, which is only part of a key.
   */
  headline: string;
  name: string;
  onChangeName(name: string): void;
  /**
   * Passed on as the type of the keyboard's return key. Nothing here moves the focus when it is
   * pressed.
   */
  nameReturnKey: 'next' | 'done';
  /** Missing for a new part. */
  onRemove?(): void;
  saveText: string;
  /** Whether the part can be saved. */
  isComplete: boolean;
  /**
   * Callers don't check again whether the part is complete. They rely on the button being disabled
   * while `isComplete` is false.
   */
  onSave(): void;
  children?: ReactNode;
}

/** The screen for editing a trigger, an action or a condition. `children` are the fields below the name. */
export function PartEditor(props: PartEditorProps) {
  const {
    texts,
    headline,
    name,
    onChangeName,
    nameReturnKey,
    onRemove,
    saveText,
    isComplete,
    onSave,
    children,
  } = props;
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  // For the group "triggers" the key is `automation:triggers:title`. The text appears twice, in
  // the screen's header and above the headline.
  const title = t(`automation:${texts}:title`);
  // `useEditorHeader` is a hook although it stands inside the JSX, so it must run on every render.
  // An early return above it or a condition around it would break the order of hooks.
  return (
    <ModalLayout
      headerConfig={useEditorHeader(onRemove, title, t(`automation:${texts}:confirm_text`))}
      screenBehavior={preDefinedScreenBehaviorCombinations.scroll}
    >
      <Header
        center
        overline={title}
        headline={headline}
        paragraph={t(`automation:${texts}:add_new_paragraph`)}
      />
      <View style={styles.form}>
        <Input
          label={t('routine:name_input_label')}
          placeholder={t('automation:actions:name_input_placeholder')}
          returnKeyType={nameReturnKey}
          value={name}
          onChangeText={onChangeName}
        />
        {children}
        <Button text={saveText} disabled={!isComplete} onPress={onSave} />
      </View>
    </ModalLayout>
  );
}

const sheet = createThemedStyles(({ size }) => ({ form: { gap: size.l, paddingBottom: size.l } }));

/*
 * Shows a grid of tiles in a modal, lets the user choose one, and hands its id to the caller once
 * it is confirmed. The caller draws the tiles: for each item, it gets the item, whether it is
 * active, and a function that chooses it. A press on a tile only changes local state. The button
 * in the header then reports the id and goes back.
 */
import { type NavigationProp, useNavigation } from '@react-navigation/native';
import { type ReactNode, useCallback, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import type { AppScreens } from '#/core/navigation/navigation';
import { Button } from '#/ui/Button';
import { Header } from '#/ui/Header';
import { actionHeader } from '#/ui/layouts/headerConfig';
import { ModalLayout } from '#/ui/layouts/ModalLayout';
import { preDefinedScreenBehaviorCombinations } from '#/ui/layouts/screenBehavior';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';

export interface PickerHeader {
  overline?: string;
  headline?: string;
  paragraph?: string;
}

interface TilePickerProps<Item> {
  header: PickerHeader;
  items: readonly Item[];
  selected: number | undefined;
  /** The label of the confirm button. By default, "Select". */
  action?: string;
  /** Called when the user confirms the choice, but not when the user closes the picker. */
  onSelect(id: number): void;
  children(item: Item, isActive: boolean, choose: (item: Item) => void): ReactNode;
}

export function TilePicker<Item extends { id: number }>(props: TilePickerProps<Item>) {
  const { t } = useTranslation();
  const { header, items, selected, action = t('common:select'), onSelect, children: draw } = props;
  const [styles] = useTheme(sheet);
  const navigation = useNavigation<NavigationProp<AppScreens>>();
  // The caller's id is only the start value. If `selected` changes while the picker is open, the
  // choice stays as it is.
  const [id, setId] = useState(selected);
  const choose = useCallback((item: Item) => setId(item.id), []);
  // The caller's choice may not be among the items: it can mean "automatic", or may have been removed since.
  const chosen = items.find((item) => item.id === id)?.id;

  // `confirm` closes over `chosen`, so the header has to be rebuilt after each new choice.
  // Otherwise the button would report an old id.
  const headerConfig = useMemo(() => {
    const confirm = () => {
      // After the first press has gone back, this screen has lost the focus. A second press then
      // neither reports the id again nor closes the screen below.
      if (chosen === undefined || !navigation.isFocused()) return;
      onSelect(chosen);
      navigation.goBack();
    };
    const button = <Button size="s" text={action} disabled={chosen === undefined} onPress={confirm} />;
    return actionHeader('close', button);
  }, [chosen, onSelect, navigation, action]);

  return (
    <ModalLayout headerConfig={headerConfig} screenBehavior={preDefinedScreenBehaviorCombinations.scroll}>
      <Header center {...header} />
      <View style={styles.tiles}>{items.map((item) => draw(item, item.id === chosen, choose))}</View>
    </ModalLayout>
  );
}

const sheet = createThemedStyles(({ size }) => ({
  tiles: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', marginBottom: size.l },
}));

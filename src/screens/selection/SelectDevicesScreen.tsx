/*
 * Shows a modal in which the user ticks rooms, groups and devices, and passes the result to the
 * handlers in the route's params. The ticks are kept in one state object, which starts from the
 * params and changes through toggle. The ticks that still exist in the home decide how each row
 * looks and what confirm returns. The rows themselves come from the store, so a change in the home
 * also changes an open picker. The rules in the params limit what can be chosen.
 */
import { type NavigationProp, type RouteProp, useNavigation, useRoute } from '@react-navigation/native';
import { memo, useCallback, useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { FlatList } from 'react-native';
import { useDispatch, useSelector } from 'react-redux';
import type { AppScreens } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { type DeviceGroup, deviceGroupActions, getDeviceGroups } from '#/devices/deviceGroupsSlice';
import { type DeviceRecord, getDeviceList, isDevice } from '#/devices/devicesSlice';
import { getRooms, type Room } from '#/devices/roomsSlice';
import { useWithoutRemoved } from '#/devices/useIsRemoved';
import { DeviceHub, RoomIcon } from '#/icons';
import { Button } from '#/ui/Button';
import { CheckItem } from '#/ui/CheckItem';
import { Header } from '#/ui/Header';
import { type HeaderConfig, preDefinedHeaderCombinations } from '#/ui/layouts/headerConfig';
import { ModalLayout } from '#/ui/layouts/ModalLayout';
import { preDefinedScreenBehaviorCombinations } from '#/ui/layouts/screenBehavior';
import { Paragraph } from '#/ui/Paragraph';
import { ProductIcon } from '#/ui/ProductIcon';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import {
  areAllChosen,
  type ChoiceRules,
  type DeviceChoice,
  type Home,
  isChosen,
  isDeviceDisabled,
  isRoomOrGroupChosen,
  isRoomOrGroupDisabled,
  toggleAll,
  toggleDevice,
  toggleRoomOrGroup,
} from './deviceChoice';
import type { PickerHeader } from './TilePicker';

declare module '#/core/navigation/navigation' {
  interface ScreenParams {
    /** When the user confirms the selection, all three handlers are called, in the order given here. */
    [ModalRoute.SELECT_DEVICES]: ChoiceRules & {
      header: PickerHeader;
      /**
       * These are ticked at the start, like selectedDevices from ChoiceRules. The initial state
       * takes the lists as they are and doesn't add the devices of a room or group.
       */
      selectedRooms?: readonly Room[];
      selectedDeviceGroups?: readonly DeviceGroup[];
      handleSelectDevices(devices: DeviceRecord[]): void;
      handleSelectDeviceGroups(groups: DeviceGroup[]): void;
      handleSelectRooms(rooms: Room[]): void;
    };
  }
}

/**
 * Kept outside the component, so that each render passes the same object.
 */
const closeIcon: HeaderConfig = {
  variant: 'leftElementOnly',
  element: preDefinedHeaderCombinations.standardClose,
};

export function SelectDevicesScreen() {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  const navigation = useNavigation<NavigationProp<AppScreens>>();
  const { params } = useRoute<RouteProp<AppScreens, typeof ModalRoute.SELECT_DEVICES>>();
  // The params are read on the first render only. Later changes to them don't reset what the user
  // has ticked.
  const [ticked, setTicked] = useState<DeviceChoice>({
    devices: params.selectedDevices ?? [],
    rooms: params.selectedRooms ?? [],
    groups: params.selectedDeviceGroups ?? [],
  });
  // A ticked device can leave the home while the picker is open. Rows, the button and confirm
  // therefore use this filtered choice: if two lamps are ticked and one is removed, one is
  // returned. Toggling still starts from the unfiltered ticks.
  const choice = useWithoutRemoved(ticked);
  const home: Home = {
    devices: useSelector(getDeviceList),
    rooms: useSelector(getRooms),
    groups: useSelector(getDeviceGroups),
  };
  useRemovalOfEmptyGroups(home.groups);

  // The home is a new object on each render, so the dependencies name its three lists instead. The
  // function stays the same until one of them or the params change, which lets memoised rows skip
  // a render. The updater gets the latest ticks, so two quick presses both count, and the ticks
  // needn't be a dependency.
  const toggle = useCallback(
    (item: ChoiceItem) =>
      setTicked((last) => {
        // Only this call needs the rules, because it ticks many devices at once. For other rows,
        // stateOf applies the rules by disabling the row.
        if (item === 'all') return toggleAll(last, home, params);
        return isDevice(item) ? toggleDevice(last, item, home) : toggleRoomOrGroup(last, item, home);
      }),
    [home.devices, home.rooms, home.groups, params],
  );

  const confirm = () => {
    // After goBack, the screen has lost the focus but can still be visible. A second press then
    // ends here, instead of calling the handlers again and closing the screen below as well.
    if (!navigation.isFocused()) return;
    // Each handler gets an array of its own, so it can change it without touching the ticks.
    params.handleSelectDevices([...choice.devices]);
    params.handleSelectDeviceGroups([...choice.groups]);
    params.handleSelectRooms([...choice.rooms]);
    navigation.goBack();
  };

  // Texts fall back to the standard ones separately, so an empty header gives all three standard
  // texts.
  const { overline, headline, paragraph } = params.header;
  return (
    <ModalLayout headerConfig={closeIcon} screenBehavior={preDefinedScreenBehaviorCombinations.default}>
      <FlatList
        data={listItems(home, !params.multipleTypeOfDeviceSelectionDisabled)}
        keyExtractor={keyOf}
        renderItem={({ item }) =>
          typeof item === 'string' && item !== 'all' ? (
            <Paragraph text={t(item)} style={item === 'device:title' ? styles.secondTitle : styles.title} />
          ) : (
            <ChoiceRow item={item} onToggle={toggle} {...stateOf(item, choice, home, params)} />
          )
        }
        initialNumToRender={12}
        showsVerticalScrollIndicator={false}
        ListEmptyComponent={<Paragraph center text={`${t('tasks:available_devices')}: 0`} />}
        ListHeaderComponent={
          <Header
            center
            overline={overline ?? t('device_selection:overline')}
            headline={headline ?? t('device_selection:headline')}
            paragraph={paragraph ?? t('device_selection:paragraph')}
          />
        }
      />
      <Button
        text={t('common:select')}
        disabled={choice.devices.length === 0}
        onPress={confirm}
        style={styles.confirm}
      />
    </ModalLayout>
  );
}

/**
 * "all" is the row "All devices". It is a string like the titles, so code that tells rows from
 * titles has to check for it explicitly.
 */
type ChoiceItem = DeviceRecord | Room | DeviceGroup | 'all';
/**
 * The titles are translation keys, and also serve as list keys.
 */
type Title = 'rooms:title' | 'device:title';

/**
 * Each string occurs at most once in the list, so it can be its own key.
 */
const keyOf = (item: ChoiceItem | Title) => {
  if (typeof item === 'string') return item;
  return isDevice(item) ? item.localDeviceId : item.id;
};

/** Returns the rows: the rooms, then "all", the groups and the devices. Empty rooms and groups are left out. */
function listItems({ devices, rooms, groups }: Home, canChooseAll: boolean): (ChoiceItem | Title)[] {
  const hasMembers = (entity: Room | DeviceGroup) => entity.devices.length > 0;
  const shownRooms = rooms.filter(hasMembers);
  // A home with a kitchen, a group and three lamps gives eight entries: the rooms title, the
  // kitchen, the devices title, "all", the group and the lamps.
  return [
    ...(shownRooms.length > 0 ? (['rooms:title', ...shownRooms] as const) : []),
    ...(devices.length > 0 ? (['device:title'] as const) : []),
    ...(canChooseAll ? (['all'] as const) : []),
    ...groups.filter(hasMembers),
    ...devices,
  ];
}

/**
 * Returns plain booleans instead of the choice, because the memoised row compares its props one by
 * one. A row whose booleans stay the same isn't affected by a new choice.
 */
function stateOf(item: ChoiceItem, choice: DeviceChoice, home: Home, rules: ChoiceRules) {
  if (item === 'all') return { isTicked: areAllChosen(choice, home, rules), isDisabled: false };
  return isDevice(item)
    ? { isTicked: isChosen(choice, item), isDisabled: isDeviceDisabled(choice, item, rules) }
    : { isTicked: isRoomOrGroupChosen(choice, item), isDisabled: isRoomOrGroupDisabled(choice, item, rules) };
}

/**
 * The effect runs after the first render and whenever the list of groups changes. A removal
 * changes the list, so it runs once more, finds no empty group and comes to rest. Until then,
 * listItems already hides the empty groups.
 */
export function useRemovalOfEmptyGroups(groups: readonly DeviceGroup[]) {
  const dispatch = useDispatch();
  useEffect(() => {
    for (const { id, devices } of groups)
      if (devices.length === 0) dispatch(deviceGroupActions.removeDeviceGroup(id));
  }, [groups]);
}

interface ChoiceRowProps {
  item: ChoiceItem;
  isTicked: boolean;
  isDisabled: boolean;
  /**
   * Takes the item, so that all rows can share one function. A separate function for each row
   * would be new on each render and defeat the memoisation.
   */
  onToggle(item: ChoiceItem): void;
}

/** Memoised, so that in a long list, a press renders only the rows that it changes. */
const ChoiceRow = memo(function ChoiceRow({ item, isTicked, isDisabled, onToggle }: ChoiceRowProps) {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  return (
    <CheckItem
      label={item === 'all' ? t('device_selection:all_devices') : (item.name ?? '')}
      leftElement={<ItemIcon item={item} />}
      value={isTicked}
      disabled={isDisabled}
      onPress={() => onToggle(item)}
      style={styles.row}
      labelStyle={styles.label}
    />
  );
});

function ItemIcon({ item }: { item: ChoiceItem }) {
  const [, { text, tone }] = useTheme(sheet);
  // Rooms and groups have the same shape here, so the type tells them apart. "All devices" shares
  // the icon of groups.
  if (item === 'all' || (!isDevice(item) && item.type === 'group'))
    return <DeviceHub size={32} iconColor={text} />;
  return isDevice(item) ? (
    <ProductIcon productId={item.productId} />
  ) : (
    <RoomIcon textColor={text} accentColor={tone} />
  );
}

const sheet = createThemedStyles(({ size }) => ({
  title: { marginBottom: 10 },
  secondTitle: { marginTop: 34, marginBottom: 10 },
  row: { paddingHorizontal: 16, marginVertical: size.s },
  label: { marginLeft: size.l },
  confirm: { marginTop: size.l },
}));

/*
 * Shows the rows of lists and menus in their states: plain, active, disabled, destructive,
 * tickable, swipeable and folded into a dropdown. Only one toggle and one tickable row keep state.
 * The other rows have fixed values and either an empty handler or none, so pressing them changes
 * no data here.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { PaperBin } from '#/icons';
import { CheckItem } from '../../CheckItem';
import { Dropdown } from '../../Dropdown';
import { ListItem } from '../../ListItem';
import { MenuEntry } from '../../MenuEntry';
import { RoundIcon } from '../../RoundIcon';
import { Swipeout } from '../../Swipeout';
import { Toggle } from '../../Toggle';

export function Rows() {
  const { t } = useTranslation();
  // Belongs to the toggle in the row with the long label. The row itself has no `onPress`, so the
  // toggle is the part to press. The locked toggle has a constant value instead.
  const [isOn, setIsOn] = useState(true);
  // Each press stores the opposite of the value last drawn. The "Kitchen" row is always ticked,
  // because its handler is empty.
  const [ticked, setTicked] = useState(false);
  // Used by three rows, to show how a label that may not fit on one line shares the row with a sub
  // label, a text, a toggle or a tick.
  const long = 'Stehlampe neben dem großen Bücherregal im Wohnzimmer';
  return (
    <View style={{ gap: 12 }}>
      <ListItem label="Living room" rightElement="3" onPress={() => {}} />
      <ListItem label={long} subLabel="Offline" rightElement="Dimmed" onPress={() => {}} divider />
      <ListItem label="Active" active icon={<RoundIcon icon="room_kitchen" />} onPress={() => {}} />
      <ListItem label="Disabled" subLabel="Sub label" disabled rightElement="Off" onPress={() => {}} />
      <ListItem label={long} rightElement={<Toggle value={isOn} onChange={setIsOn} />} />
      <ListItem label="Locked" rightElement={<Toggle value={false} onChange={() => {}} disabled />} />
      <ListItem
        label={t('common:remove')}
        destructive
        onPress={() => {}}
        confirmationTitle={t('common:remove')}
        confirmationMessage={t('scene:confirm_text')}
      />
      <CheckItem label={long} value={ticked} onPress={() => setTicked(!ticked)} />
      <CheckItem label="Kitchen" subLabel="4 devices" value onPress={() => {}} />
      <CheckItem label="Disabled" value disabled />
      <Swipeout
        rightButtons={[
          {
            // The button lies behind the row and appears when the row is swiped to the left. Its
            // handler is empty, so the row stays in the list.
            onPress: () => {},
            style: { backgroundColor: '#C90707' },
            children: <PaperBin iconColor="white" />,
          },
        ]}
      >
        <ListItem label="Slide me to the left" onPress={() => {}} />
      </Swipeout>
      <View>
        <MenuEntry label="Add device" icon="add_device" divider />
        <MenuEntry label="Add room" icon="add_room" />
      </View>
      <Dropdown header="Microphone sensitivity">
        <View style={{ paddingBottom: 16 }}>
          <CheckItem label="Low" value={false} />
          <CheckItem label="High" value />
        </View>
      </Dropdown>
    </View>
  );
}

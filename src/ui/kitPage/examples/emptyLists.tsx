import { View } from 'react-native';
import { ModalRoute } from '#/core/navigation/routes';
import { registerScreens } from '#/core/navigation/screenNames';
import { EmptyListView, Location } from '../../emptyList/EmptyListView';

// Pretends that all screens exist, because buttons that lead to missing screens are hidden.
registerScreens(Object.fromEntries(Object.values(ModalRoute).map((name) => [name, true])));

export const EmptyLists = () => (
  <View style={{ gap: 40 }}>
    {Object.values(Location).map((location) => (
      <EmptyListView key={location} location={location} />
    ))}
  </View>
);

import { View } from 'react-native';
import { ModalRoute } from '#/core/navigation/routes';
import { announceScreens } from '#/core/navigation/screenNames';
import { EmptyListView, Location } from '../../emptyList/EmptyListView';

// As if the app had every screen that the buttons lead to.
announceScreens(Object.fromEntries(Object.values(ModalRoute).map((name) => [name, true])));

export const EmptyLists = () => (
  <View style={{ gap: 40 }}>
    {Object.values(Location).map((location) => (
      <EmptyListView key={location} location={location} />
    ))}
  </View>
);

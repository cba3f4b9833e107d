import { AppRegistry, Text } from 'react-native';

AppRegistry.registerComponent('tovra', () => () => <Text>Tovra Home</Text>);
AppRegistry.runApplication('tovra', { rootTag: document.getElementById('root') });

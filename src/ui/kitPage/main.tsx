/*
 * Starts the kit page in the element with the id "root".
 */
import { AppRegistry } from 'react-native';
import { KitPage } from './KitPage';

AppRegistry.registerComponent('kit', () => KitPage);
// Finds the component by its key, so it must be registered before.
AppRegistry.runApplication('kit', { rootTag: document.getElementById('root') });

import '@fontsource/ibm-plex-sans';
import { AppRegistry } from 'react-native';
import { PictureGallery } from './PictureGallery';

/** The query selects what is shown: `?theme=2&pattern=^Weather`. */
const address = new URLSearchParams(location.search);

AppRegistry.registerComponent('gallery', () => PictureGallery);
AppRegistry.runApplication('gallery', {
  rootTag: document.getElementById('root'),
  initialProps: {
    themeId: address.get('theme') ?? undefined,
    pattern: address.get('pattern') ?? undefined,
  },
});

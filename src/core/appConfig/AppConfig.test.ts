import { describe, expect, it } from 'vitest';
import { DarkTheme } from '../themes/navigationTheme';
import { remoteAppConfigSchema } from './AppConfig';

describe('a theme from the asset host', () => {
  it('is dropped if it is no object, or if its id is no safe file name', () => {
    const { themes } = remoteAppConfigSchema.parse({
      themes: ['winter', { id: '../../../secrets' }, { id: '3' }],
    });
    expect(themes).toMatchObject([{ id: '3' }]);
  });

  it('gets the default for every missing or invalid colour, with which no screen could be rendered', () => {
    const invalid = { primary: '#FFFFF', card: '', accent: 'red', button: { text: '#12345G' } };
    const colors = { ...invalid, text: '#ABCDEF', size: { m: 9 } };
    const { themes } = remoteAppConfigSchema.parse({ themes: [{ id: '3', isDark: true, colors }] });
    expect(themes[0]!.colors).toEqual({
      ...DarkTheme,
      text: '#ABCDEF',
      size: { ...DarkTheme.size, m: 9 },
    });
  });
});

describe('the content from the asset host', () => {
  it('contains only sounds whose id is a number, with an empty text for each missing language', () => {
    const sounds = [
      { id: '../../x', soundURL: 'http://host/x.mp3' },
      { id: 4, title: { en: 'Rain' }, soundURL: 'http://host/4.mp3' },
    ];
    const { natureSounds } = remoteAppConfigSchema.parse({ themes: [], natureSounds: sounds });
    expect(natureSounds).toEqual([
      {
        id: 4,
        title: { en: 'Rain', de: '' },
        description: { en: '', de: '' },
        soundURL: 'http://host/4.mp3',
        thumbnailURL: '',
      },
    ]);
  });

  it('contains only complete news cards', () => {
    const complete = { id: 2, title: 'New', description: 'A lamp', imageURL: 'http://host/lamp.png' };
    const { spotlightProducts } = remoteAppConfigSchema.parse({
      themes: [],
      spotlightProducts: [{ id: 1 }, complete],
    });
    expect(spotlightProducts).toEqual([complete]);
  });

  it('has no colours if they are no list', () => {
    expect(remoteAppConfigSchema.parse({ themes: [], customColors: 'red' }).customColors).toBeUndefined();
  });

  it('may have null in place of any missing field', () => {
    const label = { en: 'Warm', de: 'Warm' };
    const config = remoteAppConfigSchema.parse({
      themes: [],
      webViewUrl: null,
      customTemperatures: [{ id: 1, kelvin: 2700, label, g95: null }],
      spotlightProducts: [
        { id: 2, title: 'T', description: 'D', imageURL: 'http://host/t.png', shopURL: null },
      ],
      devicesMapping: [
        { productId: 'x', discoveryName: label, deviceName: 'X', manufacturer: 'M', label: 'L', uri: null },
      ],
    });
    expect(config.customTemperatures).toHaveLength(1);
    expect(config.spotlightProducts).toHaveLength(1);
    expect(config.devicesMapping).toHaveLength(1);
  });
});

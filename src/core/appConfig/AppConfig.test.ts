import { describe, expect, it } from 'vitest';
import { DarkTheme } from '../themes/navigationTheme';
import { remoteAppConfigSchema } from './AppConfig';

/*
 * The asset host can replace the app's content: themes, sounds, news cards and more. One odd value there must neither
 * crash the app nor cost the rest of the content.
 */

const newsCard = { id: 2, title: 'New', description: 'A lamp', imageURL: 'http://host/lamp.png' };

describe('a theme from the asset host', () => {
  it('is dropped if it isn’t an object, or if its id can’t safely be a file name', () => {
    const { themes } = remoteAppConfigSchema.parse({
      themes: ['winter', { id: '../../../secrets' }, { id: '3' }],
    });
    expect(themes).toMatchObject([{ id: '3' }]);
  });

  it('gets the default colour for each one that is missing or invalid', () => {
    const colors = {
      primary: '#FFFFF', // one digit is missing
      card: '',
      accent: 'red',
      button: { text: '#12345G' }, // G is no digit
      text: '#ABCDEF',
      size: { m: 9 },
    };
    const { themes } = remoteAppConfigSchema.parse({ themes: [{ id: '3', isDark: true, colors }] });

    expect(themes[0]!.colors).toEqual({
      ...DarkTheme, // the default colours of a theme with `isDark`
      text: '#ABCDEF',
      size: { ...DarkTheme.size, m: 9 },
    });
  });
});

describe('the content from the asset host', () => {
  const parseContent = (content: object) => remoteAppConfigSchema.parse({ themes: [], ...content });

  it('contains only sounds whose id is a number, safe for a file name', () => {
    const { natureSounds } = parseContent({
      natureSounds: [
        { id: '../../x', soundURL: 'http://host/x.mp3' },
        { id: 4, soundURL: 'http://host/4.mp3' },
      ],
    });
    expect(natureSounds).toMatchObject([{ id: 4 }]);
  });

  it('has empty texts in place of those that a sound lacks', () => {
    const { natureSounds } = parseContent({
      natureSounds: [{ id: 4, title: { en: 'Rain' }, soundURL: 'http://host/4.mp3' }],
    });
    expect(natureSounds).toMatchObject([
      { title: { en: 'Rain', de: '' }, description: { en: '', de: '' }, thumbnailURL: '' },
    ]);
  });

  it('contains only complete news cards', () => {
    const { spotlightProducts } = parseContent({ spotlightProducts: [{ id: 1 }, newsCard] });
    expect(spotlightProducts).toEqual([newsCard]);
  });

  it('has no colours if they aren’t a list', () => {
    expect(parseContent({ customColors: 'red' }).customColors).toBeUndefined();
  });

  it('has no value where the asset host sends null', () => {
    expect(parseContent({ webViewUrl: null }).webViewUrl).toBeUndefined();
  });

  it('contains entries in which an optional value is null', () => {
    const white = { id: 500, kelvin: 3000 };
    const lamp = { productId: '@tovra.lamp', deviceName: 'TR-LAMP', manufacturer: 'Tovra', label: 'Lamp' };

    const content = parseContent({
      spotlightProducts: [{ ...newsCard, shopURL: null }],
      customTemperatures: [{ ...white, g95: null }],
      devicesMapping: [{ ...lamp, uri: null }],
    });

    expect(content).toMatchObject({
      spotlightProducts: [newsCard],
      customTemperatures: [white],
      devicesMapping: [lamp],
    });
  });
});

/*
 * Builds a screen's header from its config and hands it to the surrounding navigator through
 * `setOptions`. The config is first split into a left and a right slot, and each filled slot
 * becomes an icon or a custom element. The effect runs again when the config, form or margin
 * changes, so a config that keeps its identity between renders avoids needless updates.
 */
import { type NavigationProp, type ParamListBase, useNavigation } from '@react-navigation/native';
import { type ReactNode, useContext, useLayoutEffect } from 'react';
import { FormContext } from '../forms/formContext';
import { CustomHeader } from './CustomHeader';
import { HeaderIcon } from './HeaderIcon';
import type { HeaderConfig, HeaderElement } from './headerConfig';

export type Navigation = NavigationProp<ParamListBase>;

/** Replaces the navigator's header with the configured one, and returns the navigation object. */
export function useHeader(config: HeaderConfig, topMargin: number, withFormContext = false): Navigation {
  const navigation = useNavigation<Navigation>();
  const screenForm = useContext(FormContext);
  // Stays null unless asked for, so changes in a form don't reset a header that doesn't use it.
  const form = withFormContext ? screenForm : null;

  // A layout effect sets the header before the screen is painted, so the navigator's own header
  // doesn't show up first.
  useLayoutEffect(() => {
    const renderElement = (element: HeaderElement): ReactNode => {
      const content =
        element.type === 'custom' ? (
          element.component
        ) : (
          <HeaderIcon
            iconName={element.iconName}
            onPress={element.pressHandler ?? (() => navigation.goBack())}
          />
        );
      // The navigator renders the header outside the screen, where the form's context isn't available.
      return form ? <FormContext value={form}>{content}</FormContext> : content;
    };
    const { left, right } = slotsOf(config);
    navigation.setOptions({
      headerShown: true,
      header: () => (
        <CustomHeader
          topMargin={topMargin}
          leftElement={left && renderElement(left)}
          rightElement={right && renderElement(right)}
        />
      ),
    });
  }, [config, navigation, form, topMargin]);

  return navigation;
}

function slotsOf(config: HeaderConfig): { left?: HeaderElement; right?: HeaderElement } {
  switch (config.variant) {
    case 'blankHeader':
      // The header is still shown, but with both elements undefined.
      return {};
    case 'leftElementOnly':
      return { left: config.element };
    case 'rightElementOnly':
      return { right: config.element };
    case 'leftAndRightElement':
      return config.elements;
  }
}

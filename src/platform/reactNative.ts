/**
 * What `react-native` means in a browser. Its web build lacks the native module
 * registry that drawing libraries ask for; here no native module is ever found.
 */
export * from 'react-native-web';

export const TurboModuleRegistry = {
  get: () => null,
  getEnforcing(name: string): never {
    throw new Error(`The native module "${name}" does not exist on this phone.`);
  },
};

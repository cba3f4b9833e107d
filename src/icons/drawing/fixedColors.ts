/** The default colours of pictures. Each picture combines them so that it is visible on both white and black cards. */
export const FIXED_COLORS = {
  ink: '#201E33',
  paper: '#FFFFFF',
  slate: '#7C8798',
  mist: '#C9D1DC',
  sun: '#FFC933',
  amber: '#E98A15',
  blue: '#3D97E8',
  sky: '#8FC7F7',
  violet: '#8F7BE8',
  coral: '#F2785C',
  green: '#1FA97C',
  red: '#D92D4B',
} as const satisfies Record<string, `#${string}`>;

/** What the new lamp reports about itself. */
export const NEW_LAMP = {
  unit_id: 'abcdef123456',
  product_id: '@tovra.lighting.cw-ww.e27',
  fw_version: 'V1.1.1.700',
  fw_build: '1',
  hw_version: '1',
  manufacturer_id: 'maker',
};

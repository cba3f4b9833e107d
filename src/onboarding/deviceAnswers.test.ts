import { expect, it } from 'vitest';
import { identAnswerSchema } from './deviceAnswers';

it('a new device’s description is accepted without its firmware build (`fw_build`)', () => {
  const ident = { unit_id: '1', product_id: 'lamp', fw_version: 'V1', hw_version: '3', manufacturer_id: '' };

  expect(identAnswerSchema.parse({ ident }).ident).toMatchObject(ident);
});

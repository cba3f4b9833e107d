import { afterAll, beforeAll, expect, it } from 'vitest';
import { type PhoneWithApp, startPhoneWithApp } from './testing/startPhoneWithApp.ts';

let phone: PhoneWithApp;
beforeAll(async () => {
  phone = await startPhoneWithApp();
});
afterAll(() => phone.close());

// Other websites can open the app with a link such as "pmr://link/alexa". The phone turns it into a path of the app.
// Browsers would read "//evil.example" or "/\evil.example" as another website, so the path must have a single slash.
it.each(['pmr://evil.example/x?a=1', 'pmr:////evil.example/x?a=1', 'pmr:///\\evil.example/x?a=1'])(
  'the link %s opens a path of the app, and not another website',
  async (link) => {
    const { status, headers } = await phone.get(`/open?link=${encodeURIComponent(link)}`);

    expect({ status, opened: headers.location }).toEqual({ status: 303, opened: '/evil.example/x?a=1' });
  },
);

/** Creates the value "1 1 1 …", "2 2 2 …" and so on. It is so long that the phone can be killed while it writes. */
export const createLongValue = (number: number) => Buffer.alloc(20_000_000, `${number} `);

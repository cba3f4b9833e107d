import { z } from 'zod';

/** A list from a server without the entries that the app could not use. */
export const listOfReadable = <Entry extends z.ZodType>(entry: Entry) =>
  z.array(z.unknown()).transform((list) =>
    list.flatMap((item): z.infer<Entry>[] => {
      const read = entry.safeParse(item);
      return read.success ? [read.data] : [];
    }),
  );

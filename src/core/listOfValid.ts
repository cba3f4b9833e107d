import { z } from 'zod';

/** Reads a list from a server, and leaves out entries that the app can't use. */
export const listOfValid = <Entry extends z.ZodType>(entry: Entry) =>
  z.array(z.unknown()).transform((list) =>
    list.flatMap((item): z.infer<Entry>[] => {
      const read = entry.safeParse(item);
      return read.success ? [read.data] : [];
    }),
  );

/** One word of "npm run home"; it joins the table in `homeCommand.ts`. */
export interface HomeCommand {
  /** How it is written, and what it does. */
  usage: [example: string, meaning: string];
  run(...args: string[]): Promise<void>;
}

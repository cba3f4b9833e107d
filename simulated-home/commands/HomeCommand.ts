/** A command of "npm run home". To add one, put it into a table that `homeCommand.ts` includes. */
export interface HomeCommand {
  usage: [example: string, meaning: string];
  run(...args: string[]): Promise<void>;
}

/** Shortest account password that the app accepts. */
export const PASSWORD_LENGTH = 8;

/** Whether a value of this name is kept from a company's texts and scripts, wherever in the data it stands. */
export const isSecret = (name: string) => /password|token|secret|privatekey/i.test(name);

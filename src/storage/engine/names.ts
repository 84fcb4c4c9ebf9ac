/**
 * The name of a table or column in the file: `pantheonTHeSetItem` is `pantheon_t_he_set_item`, `acUM2` is `ac_u_m2`, `acUm2` is
 * `ac_um2`.
 */
export const nameInFile = (name: string) => name.replace(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`);

/** The name of a table or column as it stands in a statement. */
export const quoted = (name: string) => `"${nameInFile(name)}"`;

/**
 * The name in the code of a table or column of the file. A digit never gets an underscore of its own, so it stays with the letters
 * before it.
 */
export const nameInCode = (name: string) => name.replace(/_([a-z])/g, (_, letter: string) => letter.toUpperCase());

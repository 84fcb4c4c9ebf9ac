/** The languages that the app speaks. Each of its texts is there in all of them. */
export const languages = ['hr', 'it', 'en'] as const;
export type Language = (typeof languages)[number];

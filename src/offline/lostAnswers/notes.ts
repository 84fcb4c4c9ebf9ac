// Two tablets of one counter may send the same for one customer, and only the notes tell whose device it is. ERPs add to notes, cut them and break their
// lines anew.

type Note = string | null | undefined;

const letters = (note: Note) => note?.replaceAll(/\s/g, '').toLowerCase() ?? '';

export const areSameNotes = (one: Note, other: Note): boolean => letters(one) === letters(other);

/** Whether the ERP may have made one of the other: not when neither contains the other. */
export const mayBeSameNote = (one: Note, other: Note): boolean =>
  letters(one).includes(letters(other)) || letters(other).includes(letters(one));

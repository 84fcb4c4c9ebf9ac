import { currentUser } from '../../session/session.ts';
import type { CompanySettings, DocumentType } from '../../session/user.ts';
import { byKey } from '../../text/texts.ts';
import { showOptionPicker } from '../../ui/dialogs/optionPicker.tsx';

// A character that says which goods of an order are meant. Some companies print it on their documents.

const labels: { [Tenant in NonNullable<CompanySettings['tenant']>]?: readonly string[] } = {
  QUINCE: ['SVJEŽE', 'SMRZNUTO', 'AMBIJENTALNO'],
  FERNS: ['SLEĐENO', 'SUHO', 'SVJEŽE'],
};

const characters = ['1', '2', '3'];

/** The meaning of a modifier character at this company; the character itself where it has none. */
export const modifierLabel = (character: string, company: Pick<CompanySettings, 'tenant'> | null | undefined): string =>
  labels[company?.tenant ?? 'NONE']?.[characters.indexOf(character)] ?? character;

/** Asks for the modifier character that selects some of a document's lines; nothing when the user closed the question. */
export const pickModifier = ({ modifierCharacterLabel }: Pick<DocumentType, 'modifierCharacterLabel'>): Promise<string | undefined> =>
  showOptionPicker(
    modifierCharacterLabel?.trim() || byKey('modifier'),
    characters,
    (character) => modifierLabel(character, currentUser()?.companySettings),
    { mapToSubtitle: (character) => character, mapToKey: (character) => `modifier-character-${character}`, showDismiss: true },
  );

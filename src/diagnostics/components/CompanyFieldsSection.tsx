/*
 * Draws an entry field for each sample definition inside one form, so that the submit button can
 * try them together. Values and definitions are separate arrays matched by position.
 */
import { useState } from 'react';
import { ArbitraryEntryField } from '../../documents/arbitraryFields/ArbitraryEntryField.tsx';
import type { ArbitraryField } from '../../documents/arbitraryFields/fields.ts';
import { BigMaterialButton } from '../../ui/buttons.tsx';
import { showToast } from '../../ui/dialogs/messages.tsx';
import { Form } from '../../ui/fields/Form.tsx';

/**
 * The order counts, because values are held by index. The last entry has neither name nor type, to
 * show an incomplete definition.
 */
const fields: Pick<ArbitraryField, 'name' | 'fieldType' | 'fieldRequired'>[] = [
  { name: 'Gradilište', fieldType: 'FT_STRING', fieldRequired: true },
  { name: 'Broj paleta', fieldType: 'FT_INTEGER', fieldRequired: false },
  { name: 'Trošak prijevoza', fieldType: 'FT_CURRENCY', fieldRequired: false },
  { name: 'Dan isporuke', fieldType: 'FT_DATE', fieldRequired: true },
  { name: 'Istovar viličarom', fieldType: 'FT_BOOLEAN', fieldRequired: false },
  { name: null, fieldType: null, fieldRequired: false },
];

/** The kinds of fields that a company may add to its documents. */
export default function CompanyFieldsSection() {
  // Shorter than the definitions: '2,5', not a whole number, falls to the integer field. A change
  // fills the array up, so editing index 3 first gives six entries, with '' at 2, 4 and 5.
  const [values, setValues] = useState<readonly string[]>(['Jarun, zgrada B', '2,5']);
  return (
    <Form onSubmit={() => showToast('Sve je ispravno')}>
      {fields.map((field, index) => (
        <ArbitraryEntryField
          key={field.name}
          field={field}
          value={values[index] ?? ''}
          onChange={(value) => setValues(fields.map((_, other) => (other === index ? value : (values[other] ?? ''))))}
        />
      ))}
      <BigMaterialButton type="submit" text="Provjeri polja" fullWidth />
    </Form>
  );
}

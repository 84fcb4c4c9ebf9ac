import { useRef, useState } from 'react';
import { useUser } from '../../session/session.ts';
import { byKey } from '../../text/texts.ts';
import { BigMaterialButton } from '../../ui/buttons.tsx';
import { confirm, showToast } from '../../ui/dialogs/messages.tsx';
import { Form } from '../../ui/fields/Form.tsx';
import { PageFrame } from '../../ui/frames/PageFrame.tsx';
import type { PageTable } from '../../ui/navigation.tsx';
import { useBackGuard } from '../../ui/navigation.tsx';
import { HeaderText, ListItemBodyText } from '../../ui/rows/textBlocks.tsx';
import { useUnsaved } from '../../ui/unsaved.ts';
import { FormFields } from './FormFields.tsx';
import { type FormSchema, type FormValues, withDefaults } from './schema.ts';
import type { FieldLook } from './uiSchema.ts';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    form: PageProps<FormPageProps, FormValues>;
  }
}

interface FormPageProps {
  /** The company's JSON Schema, and how it wants it shown. */
  jsonSchema: string;
  uISchema: string;
  /** The values that were entered before, as JSON. */
  data?: string | null;
  /** The record from which the presets' templates are filled. */
  context: object;
}

/** A form that the company has made itself. Answers what was entered. */
export default function FormPage({ jsonSchema, uISchema, data: before, context, close }: PageTable['form']) {
  const company = useUser()?.companySettings;
  const [schema] = useState<FormSchema>(() => JSON.parse(jsonSchema));
  const [look] = useState<FieldLook>(() => JSON.parse(uISchema));
  const [start] = useState<FormValues>(() => withDefaults(schema, JSON.parse(before || '{}') ?? {}, { context, company }));
  const [data, setData] = useState(start);
  const form = useRef<HTMLFormElement>(null);
  useBackGuard(async () => data === start || (await confirm(byKey('are_you_sure_continue_without_saving'))) === true);
  useUnsaved(() => (data === start ? undefined : { name: schema.title || byKey('data_entry') }));

  const save = () => {
    if (!form.current?.checkValidity()) showToast(byKey('fix_form_errors'));
    form.current?.requestSubmit();
  };
  return (
    <PageFrame title={byKey('data_entry')} bottom={<BigMaterialButton text={byKey('save')} onClick={save} />}>
      {schema.title && <HeaderText text={schema.title} />}
      {schema.description && <ListItemBodyText text={schema.description} />}
      <Form ref={form} onSubmit={() => close(data)}>
        <FormFields
          schema={schema}
          look={look}
          data={data}
          onChange={(path, value) => setData((before) => ({ ...before, [path]: value }))}
        />
      </Form>
    </PageFrame>
  );
}

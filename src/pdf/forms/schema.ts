import { fillTemplate } from '../../scripts/templates.ts';
import type { CompanySettings } from '../../session/user.ts';
import { humanize } from '../../text/humanize.ts';
import { isTemplate } from '../../text/strings.ts';

/** The part of JSON Schema that companies use for their forms. */
export interface FormSchema {
  type?: string | string[];
  title?: string;
  description?: string;
  default?: unknown;
  enum?: unknown[];
  required?: string[];
  properties?: Record<string, FormSchema>;
  items?: FormSchema;
}

/** By the path of the field, such as `vehicle.plate`. Numbers are kept as they were typed. */
export type FormValues = Record<string, unknown>;

export const fieldsOf = ({ properties }: FormSchema): [name: string, schema: FormSchema][] => Object.entries(properties ?? {});
export const isGroup = (schema: FormSchema) => fieldsOf(schema).length > 0;

export const isRequired = ({ required }: FormSchema, name: string) => !!required?.includes(name);

/** What one can choose for a field, as it is stored and as it reads; nothing where people type. */
export function choicesOf({ type, enum: values, items }: FormSchema): [value: string, title: string][] | undefined {
  if (type === 'string' && values?.length) return values.map((value) => [String(value), String(value)]);
  if (type === 'array' && items) return fieldsOf(items).map(([name, { title }]) => [name, title ?? name]);
}

/** A field's value as people read it. */
export function valueText(schema: FormSchema, value: unknown, company: CompanySettings | null | undefined): string {
  if (value == null || !String(value)) return ' - ';
  const words = choicesOf(schema)?.find(([choice]) => choice === value)?.[1];
  const typedNumber = schema.type === 'number' && typeof value === 'string' ? value.replace('.', ',') : undefined;
  return words ?? typedNumber ?? humanize(value, company);
}

/** The fields in which two versions of a form differ, each with its title and how it reads in both. What a template fills in belongs to neither. */
export function formDifferences(
  schema: FormSchema,
  versions: readonly [FormValues, FormValues],
  company: CompanySettings | null | undefined,
  prefix = '',
): { title: string; texts: [string, string] }[] {
  return fieldsOf(schema).flatMap(([name, property]) => {
    const path = prefix + name;
    if (isGroup(property)) return formDifferences(property, versions, company, `${path}.`);
    if (typeof property.default === 'string' && isTemplate(property.default)) return [];
    const [one, other] = versions.map((values) => valueText(property, values[path], company)) as [string, string];
    return one === other ? [] : { title: property.title ?? name, texts: [one, other] };
  });
}

/** The records from which templates are filled. */
interface FormContext {
  context: object;
  company: CompanySettings | null | undefined;
}

/** Fills in what the schema presets. A template is filled anew each time, for what it speaks of may have changed. */
export function withDefaults(schema: FormSchema, data: FormValues, form: FormContext, prefix = ''): FormValues {
  let filled = data;
  for (const [name, property] of fieldsOf(schema)) {
    const path = prefix + name;
    const preset = property.default;
    if (isGroup(property)) filled = withDefaults(property, filled, form, `${path}.`);
    else if (typeof preset === 'string' && isTemplate(preset))
      filled = { ...filled, [path]: fillTemplate(preset, form.context, form.company) };
    else filled = { ...filled, [path]: filled[path] ?? preset };
  }
  return filled;
}

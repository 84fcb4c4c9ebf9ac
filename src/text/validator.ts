import { parseDateAs } from './datePattern.ts';
import { formatNumberAs } from './format.ts';
import { isValidOIB } from './oib.ts';
import { roundToSensible } from './round.ts';
import { byKey, type TextKey } from './texts.ts';
import { asTyped, toNumber, twoMeanings } from './typed.ts';

/** The rules for a field's value. An empty one is fine unless it is required, whatever else is asked. */
export interface Rules {
  required?: boolean;
  number?: 'decimal' | 'whole';
  /** The most digits after the comma. With 0, a company counts in whole pieces. */
  decimals?: number;
  /** More than zero. */
  positive?: boolean;
  /** The least and the most: of a number its value, of a text its length. */
  min?: number;
  max?: number;
  /** Above this limit the caller decides what to say, or that it may pass. */
  optionalMax?: { limit: number; message: () => string | null | undefined };
  /** A date in one of these layouts, such as "dd.MM.yyyy". */
  dates?: readonly string[];
  oib?: boolean;
  email?: boolean;
  /** The field's name, for messages that tell which one is meant. */
  name?: string;
  /** Signs instead of sentences, for narrow fields. */
  compact?: boolean;
}

/** The two numbers that may be meant by a text, if nothing tells which one it is. */
export function doubtIn(text: string, { max }: Pick<Rules, 'max'>): ReturnType<typeof twoMeanings> {
  const meanings = twoMeanings(text);
  return meanings && (max === undefined || Number(meanings[0]) <= max) ? meanings : undefined;
}

/** Whether a number can have all three decimals of "1.250". Then the form asks what is meant, instead of refusing the text. */
export const mayMeanDecimals = ({ decimals = 0 }: Pick<Rules, 'decimals'>) => decimals >= 3;

/** The mistake in a value, as a sentence; nothing when it fits the rules. */
export function validate(rules: Rules, value: string | null | undefined): string | undefined {
  if (!value) return rules.required ? missing(rules, 'enter_a_value') : undefined;
  const problem = rules.number ? numberProblem(rules, value) : textProblem(rules, value);
  if (problem) return problem;
  if (rules.oib && !isValidOIB(value)) return rules.compact ? '!' : byKey('enter_a_valid_oib');
  if (rules.email && !email.test(value)) return rules.compact ? '!' : byKey('enter_a_valid_email');
}

function missing({ compact, name }: Rules, key: TextKey, ...values: string[]) {
  if (compact) return '!';
  return name ? byKey('enter_x', name) : byKey(key, ...values);
}

function numberProblem(rules: Rules, value: string) {
  const { compact, decimals, positive, min, max, optionalMax } = rules;
  const number = rules.number === 'whole' && !wholeNumber.test(value) ? undefined : toNumber(value);
  if (number === undefined) return missing(rules, 'enter_a_valid_value');
  const doubt = mayMeanDecimals(rules) ? undefined : doubtIn(value, rules);
  if (doubt) return compact ? '!' : byKey('write_x_or_y', ...doubt);
  if (decimals !== undefined && roundToSensible(number, decimals) !== number)
    return decimals > 0 ? byKey('enter_up_to_x_decimals', decimals) : byKey('enter_a_whole_number');
  if (positive && number <= 0) return compact ? '> 0' : byKey('enter_a_positive_number');
  if (max !== undefined && number > max) return compact ? `< ${asTyped(max)}` : byKey('enter_at_most_x', formatNumberAs(max));
  if (min !== undefined && number < min) return compact ? `> ${asTyped(min)}` : byKey('enter_at_least_x', formatNumberAs(min));
  if (optionalMax && number > optionalMax.limit) return optionalMax.message();
}

function textProblem(rules: Rules, value: string) {
  const { compact, dates, min, max } = rules;
  if (dates) {
    const fits = dates.some((pattern) => parseDateAs(value, pattern));
    return fits ? undefined : missing(rules, 'enter_a_date_in_format_x', dates.join(byKey(' or ')));
  }
  const { length } = value;
  if (max !== undefined && length > max) return compact ? `${length}/${max}` : byKey('enter_up_to_x_characters_y/z', max, length, max);
  if (min !== undefined && length < min) return compact ? `${length}/${min}` : byKey('enter_at_least_x_characters_y/z', min, length, min);
}

const wholeNumber = /^[-+]?\d+$/;
const email = /^[\w\-.+]+@([\w-]+\.)+[\w-]{2,}$/;

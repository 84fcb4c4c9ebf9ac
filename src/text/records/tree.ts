import { byKey } from '../texts.ts';

/** A record or a list; its values may be such again. */
export type Tree = { [key: string]: unknown } | unknown[];

/** The way to a value, as companySettings, applicationPackets, 0. A key may hold any character. */
export type Steps = readonly string[];

export const isTree = (value: unknown): value is Tree => typeof value === 'object' && value !== null;

export const valueAt = (root: Tree, steps: Steps): unknown => steps.reduce<unknown>((node, key) => child(node, key, steps), root);

function child(node: unknown, key: string, steps: Steps): unknown {
  if (!isTree(node) || !Object.hasOwn(node, key)) throw new Error(byKey('error_invalid_path', steps.join('.'), key));
  return (node as Record<string, unknown>)[key];
}

/** The record or list with another value in this place, or with one more. */
export function withValue(root: Tree, [key, ...deeper]: Steps, value: unknown): Tree {
  if (key === undefined) return root;
  const changed = deeper.length ? withValue(child(root, key, [key]) as Tree, deeper, value) : value;
  return Array.isArray(root) ? Object.assign([...root], { [key]: changed }) : { ...root, [key]: changed };
}

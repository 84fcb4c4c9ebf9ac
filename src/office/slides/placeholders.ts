import { inside, type XmlElement } from '../package/xml.ts';

/** Layout and master say where the placeholders of a slide stand, and how their text looks. */
export interface Models {
  layout?: XmlElement;
  master?: XmlElement;
}

export const shapeTree = (sheet: XmlElement | undefined) => inside(sheet, 'p:cSld', 'p:spTree');

/** The element that makes a shape a placeholder. */
export const placeholderOf = (shape: XmlElement | undefined) => inside(shape?.children[0], 'p:nvPr', 'p:ph');

/** Date, footer, header and number of the slide. */
export const isMargin = (placeholder: XmlElement) => ['dt', 'ftr', 'hdr', 'sldNum'].includes(placeholder.attributes.type ?? '');

const kindOf = ({ attributes: { type = 'body' } }: XmlElement) => ({ ctrTitle: 'title', subTitle: 'body', obj: 'body' })[type] ?? type;

/** The shapes of layout and master that a placeholder follows, the nearest first. */
export function modelsOf(placeholder: XmlElement | undefined, { layout, master }: Models): XmlElement[] {
  if (!placeholder) return [];
  const find = (sheet: XmlElement | undefined, test: (found: XmlElement) => boolean) =>
    shapeTree(sheet)?.children.find((shape) => {
      const found = placeholderOf(shape);
      return !!found && test(found);
    });
  const { idx } = placeholder.attributes;
  const kind = kindOf(placeholder);
  const inLayout =
    find(layout, (found) => found.attributes.idx === idx && kindOf(found) === kind) ??
    find(layout, (found) => idx !== undefined && found.attributes.idx === idx) ??
    find(layout, (found) => kindOf(found) === kind);
  const ownKind = kindOf(placeholderOf(inLayout) ?? placeholder);
  return [inLayout, find(master, (found) => kindOf(found) === ownKind)].filter((found) => found !== undefined);
}

/** The master's style for the text of a placeholder, or for that of any other shape. */
export function masterStyle(placeholder: XmlElement | undefined, master: XmlElement | undefined): XmlElement | undefined {
  const kind = placeholder && kindOf(placeholder);
  return inside(master, 'p:txStyles', kind === 'title' ? 'p:titleStyle' : kind ? 'p:bodyStyle' : 'p:otherStyle');
}

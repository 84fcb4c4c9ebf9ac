/*
 * Lists the gallery's sections in order, each with a loader for its module. The imports are
 * dynamic, so a section's code is evaluated only once its loader is called.
 */
import type { ComponentType } from 'react';

interface Section {
  title: string;
  /**
   * Each module must have its component as the default export, the shape that React's lazy also
   * takes.
   */
  load: () => Promise<{ default: ComponentType }>;
}

/** The sections of the gallery, one file each. */
export const gallerySections: Section[] = [
  { title: 'Rows, cards and buttons', load: () => import('./RowsSection.tsx') },
  { title: 'Fields and formats', load: () => import('./FieldsSection.tsx') },
  { title: "The company's own fields", load: () => import('./CompanyFieldsSection.tsx') },
  { title: 'Tickets', load: () => import('./TicketsSection.tsx') },
  { title: 'Messages and frames', load: () => import('./MessagesSection.tsx') },
];

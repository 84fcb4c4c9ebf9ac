import type { ComponentType } from 'react';

interface Section {
  title: string;
  load: () => Promise<{ default: ComponentType }>;
}

/** What the gallery shows, one file each. */
export const gallerySections: Section[] = [
  { title: 'Rows, cards and buttons', load: () => import('./RowsSection.tsx') },
  { title: 'Fields and formats', load: () => import('./FieldsSection.tsx') },
  { title: "The company's own fields and scripts", load: () => import('./CompanyFieldsSection.tsx') },
  { title: 'Pickers', load: () => import('./PickersSection.tsx') },
  { title: 'Tickets', load: () => import('./TicketsSection.tsx') },
  { title: 'Papers', load: () => import('./PapersSection.tsx') },
  { title: 'Office files', load: () => import('./OfficeFilesSection.tsx') },
  { title: 'E-invoices', load: () => import('./EInvoicesSection.tsx') },
  { title: 'Messages and frames', load: () => import('./MessagesSection.tsx') },
];

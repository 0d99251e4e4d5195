/*
 * Draws one section of the loaded support content in the layout that suits it. The load state is
 * settled first: missing data gives the loading or failure view, and an empty section gives a
 * short message. The section is then looked up in two tables and compared with the checklist, and
 * whatever is left becomes contact rows, whose pressed item goes back to the caller.
 */
import type { ComponentType } from 'react';

import type { SupportContent, SupportItem } from '@/api/support/items';
import type { SupportSection } from '@/api/support/sections';
import { Card } from '@/components/basics/Card';
import { RowGroup } from '@/components/lists/RowGroup';
import { Columns } from '@/components/screen/Columns';
import { EmptyState } from '@/components/states/EmptyState';
import { NotLoaded } from '@/components/states/NotLoaded';
import type { Loaded } from '@/contexts/data/useLoaded';

import { ChecklistItem, DepartmentCard, EscalationCard, FaqRow, PolicyRow, ReferenceRow } from './cards';
import { ContactRow } from './ContactRow';

interface SectionViewProps {
  section: SupportSection;
  content: Loaded<SupportContent>;
  onContact: (item: SupportItem) => void;
}

type ItemView = ComponentType<{ item: SupportItem }>;

/** The sections whose items share one card. */
const ROWS: Partial<Record<SupportSection, ItemView>> = {
  reference: ReferenceRow,
  policies: PolicyRow,
  faq: FaqRow,
};

/** The sections whose items have a card each. */
const CARDS: Partial<Record<SupportSection, ItemView>> = {
  departments: DepartmentCard,
  escalation: EscalationCard,
};

export function SectionView({ section, content, onContact }: SectionViewProps) {
  const { data } = content;
  // Only missing data leads here, so content that is present is drawn whatever else the load
  // reports.
  if (!data) return <NotLoaded {...content} failedTitle="Could not load support content." />;
  const items = data[section];
  if (items.length === 0) return <EmptyState title="No content yet." />;

  // The tables are partial, so either lookup may give undefined. For `faq`, `ItemRow` is `FaqRow`
  // and the first branch is taken.
  const ItemRow = ROWS[section];
  const ItemCard = CARDS[section];
  if (ItemRow)
    return (
      <RowGroup>
        {items.map((item) => (
          <ItemRow key={item.id} item={item} />
        ))}
      </RowGroup>
    );
  if (ItemCard) {
    return (
      <Columns width="text" most={2}>
        {items.map((item) => (
          <ItemCard key={item.id} item={item} />
        ))}
      </Columns>
    );
  }
  if (section === 'checklist') {
    return (
      <Card gap="md">
        {items.map((item) => (
          <ChecklistItem key={item.id} item={item} />
        ))}
      </Card>
    );
  }
  // A section that is in neither table and has no branch above is drawn as contacts, so a new one
  // needs an entry there first.
  return (
    <RowGroup>
      {items.map((item) => (
        <ContactRow key={item.id} item={item} onPress={() => onContact(item)} />
      ))}
    </RowGroup>
  );
}

import { useState, type ReactElement } from 'react';

import type { EventSettings } from '@/api/events/settings';
import { eventSettingsAudit } from '@/api/scheduling/events/eventSettings';
import { mayAdministerEvents } from '@/api/scheduling/rights';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { TabSelector } from '@/components/screen/TabSelector';
import { ErrorBanner } from '@/components/states/ErrorBanner';
import { NotLoaded } from '@/components/states/NotLoaded';
import { Notice } from '@/components/states/Notice';
import { useAuth } from '@/contexts/session/AuthProvider';
import type { ScreenProps } from '@/lib/navigation/routes';
import { changed } from '@/services/data/reads';

import type { EventRoutes } from '../routes';
import { EventAuditSection } from './EventAuditSection';
import { EventDetailsSection } from './EventDetailsSection';
import { EventOptionsSection } from './options/EventOptionsSection';
import { FacilitiesSection } from './FacilitiesSection';
import { StrandedShiftsConfirmationSheet } from './StrandedShiftsConfirmationSheet';
import { UnitsSection } from './UnitsSection';
import { useEventSettings, type SaveSettings } from './useEventSettings';

/** What every part of the settings is given. */
export interface SettingsPart {
  event: EventSettings;
  userCanEdit: boolean;
  save: SaveSettings;
}

const TABS = [
  { key: 'details', label: 'Details' },
  { key: 'options', label: 'Options' },
  { key: 'facilities', label: 'Facilities' },
  { key: 'units', label: 'Units' },
  { key: 'audit', label: 'Audit' },
] as const;

type Tab = (typeof TABS)[number]['key'];

export function EventSettingsScreen({ route, navigation }: ScreenProps<EventRoutes, 'EventSettings'>) {
  const { eventBubbleId, initialTab = 'details' } = route.params;
  const [tab, setTab] = useState<Tab>(initialTab);
  const userCanEdit = mayAdministerEvents(useAuth().userProfile);
  const settings = useEventSettings(eventBubbleId);
  const { event, save, strandedPrompt } = settings;

  if (!event) {
    return (
      <Screen
        header={<ScreenHeader title="Event Settings" onBack={navigation.goBack} />}
        footer={settings.error && <ErrorBanner message={settings.error} />}
      >
        <NotLoaded
          {...settings}
          data={event}
          empty={<Notice icon="calendar-outline" title="Event not found." />}
        />
      </Screen>
    );
  }

  const part: SettingsPart = { event, userCanEdit, save };
  const sections: Record<Tab, () => ReactElement> = {
    details: () => <EventDetailsSection {...settings} {...part} />,
    options: () => <EventOptionsSection {...part} />,
    facilities: () => <FacilitiesSection {...part} />,
    units: () => <UnitsSection {...part} />,
    audit: () => <EventAuditSection eventId={eventBubbleId} />,
  };
  return (
    <Screen
      {...settings}
      refresh={() => {
        settings.refresh();
        changed(...eventSettingsAudit(eventBubbleId).name);
      }}
      maxWidth={tab === 'details' ? FRAME_WIDTHS.wide : FRAME_WIDTHS.text}
      header={
        <>
          <ScreenHeader
            title="Event Settings"
            subtitle={event.event_name || 'Untitled event'}
            onBack={navigation.goBack}
            rightBusy={settings.isSaving}
          />
          <TabSelector tabs={TABS} activeTab={tab} onTabPress={(key) => setTab(key as Tab)} />
        </>
      }
      footer={settings.error && <ErrorBanner message={settings.error} />}
    >
      {sections[tab]()}
      <StrandedShiftsConfirmationSheet
        prompt={strandedPrompt}
        timeZone={event.timeZone}
        onDecide={settings.applyStrandedDecision}
        onCancel={settings.cancelStrandedPrompt}
      />
    </Screen>
  );
}

import { modal, titled } from '@/lib/navigation/presentations';
import type { Routes } from '@/lib/navigation/routes';

import { EventAdminScreen } from './admin/EventAdminScreen';
import { BingoGameScreen } from './bingo/BingoGameScreen';
import { CreateFacilityScreen } from './create/CreateFacilityScreen';
import { CreateUnitScreen } from './create/CreateUnitScreen';
import { ProgressReportSchedulesScreen } from './reports/ProgressReportSchedulesScreen';
import { EditDivisionsScreen } from './settings/EditDivisionsScreen';
import { EventSettingsScreen } from './settings/EventSettingsScreen';
import { SiteLocationPickerScreen } from './siteMap/SiteLocationPickerScreen';
import { SiteMapScreen } from './siteMap/SiteMapScreen';
import { LocationPickerScreen } from './venues/LocationPickerScreen';
import { VenueAuthorizedPersonnelScreen } from './venues/VenueAuthorizedPersonnelScreen';
import { VenueEditScreen } from './venues/VenueEditScreen';
import { VenueManagementScreen } from './venues/VenueManagementScreen';
import { VenueTypePickerScreen } from './venues/VenueTypePickerScreen';

/** The screens of venues, which open above the tabs and inside the tab "Resources". */
type VenueRoutes = {
  /** Without a venue's id, the screen makes a new venue, which goes to the search picker with this field key. */
  VenueEdit: { venueId: string | null; returnFieldKey?: string };
  VenueTypePicker: { currentType?: string; fieldKey: string };
  LocationPicker: { fieldKey: string; title?: string; initialQuery?: string };
  VenueAuthorizedPersonnel: { venueBubbleId: string; venueName: string };
};

export type EventRoutes = VenueRoutes & {
  CreateUnit: { eventId: string; fieldKey: string };
  CreateFacility: {
    eventId: string;
    fieldKey: string;
    /** Lets the facility be kept for later events at the venue. */
    venueBubbleId?: string;
    /** The facility to edit. Without it, the screen adds one. */
    facility?: { bubbleId: string; name: string; level: string | null };
  };
  EventSettings: {
    eventBubbleId: string;
    initialTab?: 'details' | 'options' | 'facilities' | 'units' | 'audit';
  };
  EventAdmin: {
    eventId: string;
    eventName?: string;
    venueId?: string;
    /** The day to open on, such as "2026-07-04". */
    defaultDate?: string;
  };
  /** The field key is the whole name of the parameter that hands the list back. */
  EditDivisions: { currentSelection: string[]; fieldKey: string };
  ProgressReportSchedules: {
    /** The event's hosted id. */
    eventId: string;
    eventName: string;
    canEdit: boolean;
  };
  SiteMap: { eventId: string; eventName?: string };
  SiteLocationPicker: { eventId: string; eventName?: string };
  BingoGame: {
    eventId: string;
    eventName: string;
    /** The facility where the user works. */
    facilityId?: string;
    facilityName?: string;
    isOps: boolean;
  };
};

export type EventTools = VenueRoutes & { VenueManagement: undefined };

export const eventRoutes: Routes<EventRoutes> = {
  CreateUnit: { getComponent: () => CreateUnitScreen },
  CreateFacility: { getComponent: () => CreateFacilityScreen },
  EventSettings: { getComponent: () => EventSettingsScreen },
  EventAdmin: { getComponent: () => EventAdminScreen, getId: ({ params }) => params.eventId },
  VenueEdit: {
    getComponent: () => VenueEditScreen,
    options: ({ route }) => titled(route.params.venueId === null ? 'New Venue' : 'Edit Venue'),
  },
  VenueTypePicker: { getComponent: () => VenueTypePickerScreen, options: titled('Venue Type') },
  LocationPicker: { getComponent: () => LocationPickerScreen, options: titled('Search Location') },
  VenueAuthorizedPersonnel: {
    getComponent: () => VenueAuthorizedPersonnelScreen,
    options: titled('Authorized Personnel'),
  },
  EditDivisions: { getComponent: () => EditDivisionsScreen },
  ProgressReportSchedules: { getComponent: () => ProgressReportSchedulesScreen },
  SiteMap: { getComponent: () => SiteMapScreen },
  SiteLocationPicker: { getComponent: () => SiteLocationPickerScreen, options: modal },
  BingoGame: { getComponent: () => BingoGameScreen },
};

const { VenueEdit, VenueTypePicker, LocationPicker, VenueAuthorizedPersonnel } = eventRoutes;

/** The tab draws the headers. */
export const eventTools: Routes<EventTools> = {
  VenueManagement: { getComponent: () => VenueManagementScreen },
  VenueEdit: { getComponent: VenueEdit.getComponent },
  VenueTypePicker: { getComponent: VenueTypePicker.getComponent },
  LocationPicker: { getComponent: LocationPicker.getComponent },
  VenueAuthorizedPersonnel: { getComponent: VenueAuthorizedPersonnel.getComponent },
};

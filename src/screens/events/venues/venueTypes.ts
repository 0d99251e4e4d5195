import type { IconName } from '@/components/basics/Icon';

interface VenueType {
  type: string;
  icon: IconName;
  subtitle: string;
}

/** The last type lets the user enter another one. */
export const VENUE_TYPES: readonly VenueType[] = [
  { type: 'Amphitheater', icon: 'musical-notes-outline', subtitle: 'Open-air performance venue' },
  { type: 'Arena', icon: 'shield-outline', subtitle: 'Large indoor multi-purpose venue' },
  { type: 'Concert Hall', icon: 'musical-note-outline', subtitle: 'Indoor performance space' },
  { type: 'Convention Center', icon: 'people-outline', subtitle: 'Conference and exhibition facility' },
  { type: 'Event Grounds', icon: 'flag-outline', subtitle: 'General outdoor event space' },
  { type: 'Fairgrounds', icon: 'storefront-outline', subtitle: 'Fair or carnival grounds' },
  { type: 'Festival Grounds', icon: 'happy-outline', subtitle: 'Dedicated festival site' },
  { type: 'Hotel / Resort', icon: 'bed-outline', subtitle: 'Hotel, resort, or banquet hall' },
  { type: 'Nightclub', icon: 'moon-outline', subtitle: 'Indoor nightlife venue' },
  { type: 'Park / Outdoor', icon: 'leaf-outline', subtitle: 'Public park or open-air space' },
  { type: 'Race Track', icon: 'speedometer-outline', subtitle: 'Motor or horse racing facility' },
  { type: 'Sports Complex', icon: 'trophy-outline', subtitle: 'Multi-field or multi-court facility' },
  { type: 'Stadium', icon: 'football-outline', subtitle: 'Large-capacity sports venue' },
  { type: 'University / Campus', icon: 'school-outline', subtitle: 'College or university grounds' },
  { type: 'Other', icon: 'create-outline', subtitle: 'Enter a custom venue type' },
];

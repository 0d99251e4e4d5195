/*
 * Lets both spellings of the campaign's id into the payload of notifications that open a survey.
 */
import { kinds } from './kind';

export const surveyKinds = kinds({
  aar: {
    category: 'aar',
    icon: 'notifications',
    tier: 'muted',
    fields: ['campaignId', 'campaign_id'],
    choice: null,
    open: 'survey',
  },
});

/** What to think of, by the keys of the questions that the office usually asks. */
export const AAR_QUESTION_HINTS: Partial<Record<string, string>> = {
  overall_rating: 'Think about your overall experience — would you describe this event as well-run?',
  communication_rating:
    'Consider radio reliability, dispatch clarity, briefings, and how well information flowed between teams.',
  staffing_rating:
    'Were there enough providers for the patient volume? Were any areas understaffed or shifts too long?',
  logistics_rating: 'Think about food, parking, camping conditions, power/HVAC, and check-in/check-out.',
  equipment_rating: 'Were vehicles reliable? Did you have the medical supplies and gear you needed?',
  site_layout_rating:
    'Consider medical tent placement, emergency lane access, signage, and how easy it was to navigate the venue.',
  safety_rating:
    'Did you feel safe during your shifts? Were there any security concerns or restricted access issues?',
  what_went_well: 'What stood out positively — strong teamwork, good planning, smooth operations?',
  what_to_improve: 'What frustrated you or could be done better next time?',
  incidents_observations: 'Any specific situations, close calls, or notable moments worth documenting?',
  would_return: 'Based on your overall experience, would you sign up for this event again?',
};

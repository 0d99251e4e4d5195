/*
 * Maps the category keys of changelog entries to a label, color and icon, and lists the chips that
 * filter by category. The two lists are separate: 'enhancement', 'config', 'design' and 'release'
 * have a look but no chip. A new category therefore needs an entry in each list if it should also
 * be a filter.
 */
import type { IconName } from '@/components/basics/Icon';

interface Category {
  label: string;
  color: string;
  icon: IconName;
}

/**
 * `Partial` makes a lookup possibly undefined in the types, which is what calls for the fallback
 * in `categoryOf`. The keys must match an entry's `category` exactly, including case.
 */
const CATEGORY_CONFIGS: Partial<Record<string, Category>> = {
  feature: { label: 'Feature', color: '#0DA535', icon: 'sparkles' },
  bugfix: { label: 'Bug Fix', color: '#FF3B30', icon: 'bug' },
  improvement: { label: 'Improvement', color: '#007AFF', icon: 'trending-up' },
  enhancement: { label: 'Enhancement', color: '#5856D6', icon: 'arrow-up-circle' },
  performance: { label: 'Performance', color: '#FF9500', icon: 'flash' },
  security: { label: 'Security', color: '#AF52DE', icon: 'shield-checkmark' },
  config: { label: 'Config', color: '#6B7280', icon: 'cog' },
  docs: { label: 'Documentation', color: '#8E8E93', icon: 'document-text' },
  design: { label: 'Design', color: '#EC4899', icon: 'color-palette' },
  release: { label: 'Release', color: '#3ECF8E', icon: 'rocket' },
};

/** How a category looks. One that this app doesn't know gets a plain look. */
export const categoryOf = (key: string): Category =>
  CATEGORY_CONFIGS[key] ?? { label: key, color: '#8E8E93', icon: 'pricetag' };

/** The filters above the release notes. */
export const CATEGORY_CHIPS = [
  { id: 'all', label: 'All' },
  { id: 'feature', label: 'Features' },
  { id: 'bugfix', label: 'Bugs' },
  { id: 'improvement', label: 'Improvements' },
  { id: 'performance', label: 'Performance' },
  { id: 'security', label: 'Security' },
  { id: 'docs', label: 'Docs' },
];

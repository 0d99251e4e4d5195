/** Sizes in layout points. */
export const spacing = { xs: 4, sm: 8, md: 16, lg: 24, xl: 32, xxl: 48 } as const;

export const radii = { sm: 8, md: 12, lg: 16 } as const;

export const fontFamily = {
  regular: 'Inter_400Regular',
  medium: 'Inter_500Medium',
  semiBold: 'Inter_600SemiBold',
  bold: 'Inter_700Bold',
} as const;

export const fonts = {
  app: fontFamily.regular,
  primary: fontFamily.regular,
  secondary: fontFamily.regular,
} as const;

export const AVAILABLE_FONTS = [
  { key: 'dm-sans', label: 'DM Sans', family: 'DM Sans' },
  { key: 'noto-sans', label: 'Noto Sans', family: 'Noto Sans' },
  { key: 'inter', label: 'Inter', family: 'Inter' },
  { key: 'roboto', label: 'Roboto', family: 'Roboto' },
  { key: 'space-grotesk', label: 'Space Grotesk', family: 'Space Grotesk' },
  { key: 'poppins', label: 'Poppins', family: 'Poppins' },
  { key: 'system', label: 'System Default', family: 'System' },
] as const;

export type FontRole = 'primary' | 'secondary' | 'headings';

export const DEFAULT_FONTS: Record<FontRole, string> = {
  primary: 'inter',
  secondary: 'inter',
  headings: 'inter',
};

export const COLOR_CATEGORIES = [
  { key: 'surfaces', label: 'Surfaces & Backgrounds', icon: 'layers-outline' },
  { key: 'brand', label: 'Brand & Primary', icon: 'color-palette-outline' },
  { key: 'text', label: 'Text', icon: 'text-outline' },
  { key: 'status', label: 'Status', icon: 'alert-circle-outline' },
  { key: 'icons', label: 'Icons', icon: 'apps-outline' },
  { key: 'highlights', label: 'Highlights & Selection', icon: 'brush-outline' },
  { key: 'orders', label: 'Orders & Training', icon: 'receipt-outline' },
  { key: 'special', label: 'Special', icon: 'sparkles-outline' },
] as const;

export const DARK_THEME_COLORS = {
  background: '#0A0A0A',
  surface: '#1E1E22',
  card: '#26262C',
  cardBorder: '#34343A',
  inputBackground: '#15151A',
  inputBorder: '#6B6B6B',
  divider: '#2E2E33',
  primary: '#C22026',
  primaryContrast: '#FFFFFF',
  accent: '#C22026',
  textPrimary: '#FFFFFF',
  textSecondary: '#E3E6EB',
  textMuted: '#7A7A7A',
  textHeading: '#FFFFFF',
  success: '#17DB4E',
  alert: '#FAB515',
  error: '#FF0000',
  destructive: '#FF4B57',
  iconPrimary: '#FFFFFF',
  iconSecondary: '#E3E6EB',
  iconMuted: '#7A7A7A',
  highlight: '#FFEFEA',
  selected: '#0DA535',
  hover: '#5A5A5A',
  orderPending: '#FAB515',
  orderFulfilled: '#17DB4E',
  orderCancelled: '#FF4B57',
  trainingExpired: '#FF4B57',
  trainingValid: '#17DB4E',
  aiVariant: '#C22026',
  aiBorder: '#E3E6EB',
} as const;

export type ThemeColor = keyof typeof DARK_THEME_COLORS;

/** The colors of one mode. Screens read them from the appearance settings, since people may edit them. */
export type ThemeColors = Record<ThemeColor, string>;

export const LIGHT_THEME_COLORS: ThemeColors = {
  background: '#E8EAEE',
  surface: '#FFFFFF',
  card: '#FFFFFF',
  cardBorder: '#DBDDE3',
  inputBackground: '#F2F3F6',
  inputBorder: '#D1D1D6',
  divider: '#DBDDE3',
  primary: '#C22026',
  primaryContrast: '#FFFFFF',
  accent: '#C22026',
  textPrimary: '#1C1C1E',
  textSecondary: '#3C3C43',
  textMuted: '#8E8E93',
  textHeading: '#000000',
  success: '#0DA535',
  alert: '#E5A500',
  error: '#D70015',
  destructive: '#D70015',
  iconPrimary: '#1C1C1E',
  iconSecondary: '#3C3C43',
  iconMuted: '#8E8E93',
  highlight: '#FFEFEA',
  selected: '#0DA535',
  hover: '#E5E5EA',
  orderPending: '#E5A500',
  orderFulfilled: '#0DA535',
  orderCancelled: '#D70015',
  trainingExpired: '#D70015',
  trainingValid: '#0DA535',
  aiVariant: '#C22026',
  aiBorder: '#D1D1D6',
};

export interface ColorVariable {
  key: ThemeColor;
  label: string;
  description: string;
  category: (typeof COLOR_CATEGORIES)[number]['key'];
}

/** How the style editor presents the colors, in its order. */
export const COLOR_VARIABLES: readonly ColorVariable[] = [
  {
    key: 'background',
    label: 'Background',
    description: 'Main page/screen background color',
    category: 'surfaces',
  },
  {
    key: 'surface',
    label: 'Surface',
    description: 'Background for cards and containers',
    category: 'surfaces',
  },
  { key: 'card', label: 'Card', description: 'Background for elevated card elements', category: 'surfaces' },
  { key: 'cardBorder', label: 'Card Border', description: 'Border color for cards', category: 'surfaces' },
  {
    key: 'inputBackground',
    label: 'Input Background',
    description: 'Background for text inputs and fields',
    category: 'surfaces',
  },
  {
    key: 'inputBorder',
    label: 'Input Border',
    description: 'Border color for input fields',
    category: 'surfaces',
  },
  {
    key: 'divider',
    label: 'Divider',
    description: 'Color for horizontal divider lines',
    category: 'surfaces',
  },
  {
    key: 'primary',
    label: 'Primary',
    description: 'Main brand color for buttons and accents',
    category: 'brand',
  },
  {
    key: 'primaryContrast',
    label: 'Primary Contrast',
    description: 'Text/icon color on primary backgrounds',
    category: 'brand',
  },
  { key: 'accent', label: 'Accent', description: 'Secondary accent color for highlights', category: 'brand' },
  { key: 'textPrimary', label: 'Primary Text', description: 'Main body text color', category: 'text' },
  {
    key: 'textSecondary',
    label: 'Secondary Text',
    description: 'Subtitles and secondary information',
    category: 'text',
  },
  { key: 'textMuted', label: 'Muted Text', description: 'Placeholder and disabled text', category: 'text' },
  {
    key: 'textHeading',
    label: 'Heading Text',
    description: 'Color for headings and titles',
    category: 'text',
  },
  { key: 'success', label: 'Success', description: 'Positive actions and confirmations', category: 'status' },
  {
    key: 'alert',
    label: 'Alert/Warning',
    description: 'Warnings and cautionary messages',
    category: 'status',
  },
  { key: 'error', label: 'Error', description: 'Error messages and indicators', category: 'status' },
  {
    key: 'destructive',
    label: 'Destructive',
    description: 'Delete and destructive actions',
    category: 'status',
  },
  { key: 'iconPrimary', label: 'Primary Icon', description: 'Main icon color', category: 'icons' },
  {
    key: 'iconSecondary',
    label: 'Secondary Icon',
    description: 'Secondary and subtle icons',
    category: 'icons',
  },
  { key: 'iconMuted', label: 'Muted Icon', description: 'Disabled and placeholder icons', category: 'icons' },
  { key: 'highlight', label: 'Highlight', description: 'Highlight background color', category: 'highlights' },
  { key: 'selected', label: 'Selected', description: 'Selected state indicator', category: 'highlights' },
  { key: 'hover', label: 'Hover', description: 'Hover state background', category: 'highlights' },
  {
    key: 'orderPending',
    label: 'Order Pending',
    description: 'Pending order status badge',
    category: 'orders',
  },
  {
    key: 'orderFulfilled',
    label: 'Order Fulfilled',
    description: 'Fulfilled order status badge',
    category: 'orders',
  },
  {
    key: 'orderCancelled',
    label: 'Order Cancelled',
    description: 'Cancelled order status badge',
    category: 'orders',
  },
  {
    key: 'trainingExpired',
    label: 'Training Expired',
    description: 'Expired training indicator',
    category: 'orders',
  },
  {
    key: 'trainingValid',
    label: 'Training Valid',
    description: 'Valid training indicator',
    category: 'orders',
  },
  { key: 'aiVariant', label: 'AI Variant', description: 'AI-related accent color', category: 'special' },
  { key: 'aiBorder', label: 'AI Border', description: 'Border for AI components', category: 'special' },
];

/** Colors that follow neither the mode nor anybody's edits: brand marks, accents and what stands on a fixed ground. */
export const colors = {
  primary: DARK_THEME_COLORS.primary,
  primaryContrast: DARK_THEME_COLORS.primaryContrast,
  text: DARK_THEME_COLORS.textPrimary,
  textPrimary: DARK_THEME_COLORS.textPrimary,
  textSecondary: DARK_THEME_COLORS.textSecondary,
  textMuted: DARK_THEME_COLORS.textMuted,
  success: DARK_THEME_COLORS.success,
  selectedGreen: DARK_THEME_COLORS.selected,
  alert: DARK_THEME_COLORS.alert,
  destructive: DARK_THEME_COLORS.destructive,
  error: DARK_THEME_COLORS.error,
  actionsRedHue: '#FF4B57',
  hvRed: '#C22026',
  hvBlue: '#2659D2',
  hvNavyBlue: '#2D206F',
  hvGreyHover: '#7A7A7A',
  hvRedHighlight: '#FFEFEA',
  hvBlueHighlight: '#EFFEFF',
  sentrovaSlate: '#4A4A4A',
  aiVariant: DARK_THEME_COLORS.aiVariant,
  aiBorder: DARK_THEME_COLORS.aiBorder,
  mediumGrey: DARK_THEME_COLORS.card,
  greyBgSelected: '#5A5A5A',
  greyBorder: '#6B6B6B',
  background: DARK_THEME_COLORS.background,
  surface: DARK_THEME_COLORS.surface,
  card: DARK_THEME_COLORS.card,
  cardBorder: DARK_THEME_COLORS.cardBorder,
  darkGreyPanel: DARK_THEME_COLORS.surface,
  darkRedButtonsBackground: '#C22026',
  inputBackground: DARK_THEME_COLORS.inputBackground,
  inputBorder: DARK_THEME_COLORS.inputBorder,
  divider: DARK_THEME_COLORS.divider,
  mediumWhite: '#FFFFFF',
  disabledWhite: '#FFFFFF',
  accent: DARK_THEME_COLORS.accent,
  accentDark: DARK_THEME_COLORS.primary,
  gray: {
    50: '#F9FAFB',
    100: '#F3F4F6',
    200: '#E5E7EB',
    300: '#D1D5DB',
    400: '#9CA3AF',
    500: '#6B7280',
    600: '#4B5563',
    700: '#374151',
    800: '#1F2937',
    900: '#111827',
  },
  blue: {
    50: '#EFF6FF',
    100: '#DBEAFE',
    200: '#BFDBFE',
    300: '#93C5FD',
    400: '#60A5FA',
    500: '#3B82F6',
    600: '#2563EB',
    700: '#1D4ED8',
    800: '#1E40AF',
    900: '#1E3A8A',
  },
  white: '#FFFFFF',
} as const;

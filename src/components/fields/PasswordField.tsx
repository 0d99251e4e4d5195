import type { ComponentPropsWithRef } from 'react';

import { FormField } from './FormField';

/** Takes a password as it is typed, and lets the phone fill in the one that it keeps. */
export function PasswordField(props: ComponentPropsWithRef<typeof FormField>) {
  return (
    <FormField
      secureTextEntry
      autoCapitalize="none"
      autoCorrect={false}
      spellCheck={false}
      autoComplete="current-password"
      textContentType="password"
      {...props}
    />
  );
}

import { changed } from '@/services/data/reads';
import { invokeEdgeFunction } from '@/services/supabaseData';

export interface NewContractor {
  firstName: string;
  lastName: string;
  email: string;
  phone: string;
  /** The state's abbreviation. */
  state?: string;
  primaryRole?: string;
}

const ADDRESS = /^[^\s@]+@[^\s@]+\.[^\s@]+$/;

export const isEmailAddress = (text: string): boolean => ADDRESS.test(text.trim());

export const isContractorComplete = ({ firstName, lastName, email }: NewContractor): boolean =>
  Boolean(firstName.trim() && lastName.trim()) && isEmailAddress(email);

/** Makes an account in the caller's division. The server mails the new person how to begin. */
export async function addContractor(person: NewContractor): Promise<void> {
  const { data, error } = await invokeEdgeFunction<{ success?: boolean }>('onboard-user', {
    body: {
      first_name: person.firstName.trim(),
      last_name: person.lastName.trim(),
      email: person.email.trim().toLowerCase(),
      phone: person.phone.trim() || undefined,
      state: person.state || undefined,
      primary_role: person.primaryRole || undefined,
    },
  });
  if (error) throw error;
  if (!data?.success) throw new Error('Please try again.');
  changed('accounts');
}

import type { HvivAppointment, HvivStatus } from '@/api/projects/appointments';
import type { IconName } from '@/components/basics/Icon';
import { formatHourMinute24 } from '@/lib/time/time24';

export const IV_BLUE = '#0A84FF';

interface StatusLooks {
  label: string;
  color: string;
  icon: IconName;
  next?: { status: HvivStatus; label: string; icon: IconName };
}

export const HVIV_STATUSES: Record<HvivStatus, StatusLooks> = {
  pending: {
    label: 'Pending',
    color: '#F5A623',
    icon: 'time-outline',
    next: { status: 'confirmed', label: 'Confirm Appointment', icon: 'checkmark-circle-outline' },
  },
  confirmed: {
    label: 'Confirmed',
    color: '#3ECF8E',
    icon: 'checkmark-circle-outline',
    next: { status: 'en_route', label: 'Mark En Route', icon: 'car-outline' },
  },
  en_route: {
    label: 'En Route',
    color: '#2659D2',
    icon: 'car-outline',
    next: { status: 'in_progress', label: 'Start Session', icon: 'pulse-outline' },
  },
  in_progress: {
    label: 'In Progress',
    color: '#3ECF8E',
    icon: 'pulse-outline',
    next: { status: 'completed', label: 'Complete Session', icon: 'checkmark-done-outline' },
  },
  completed: { label: 'Completed', color: '#7a7a7a', icon: 'checkmark-done-outline' },
  cancelled: { label: 'Cancelled', color: '#EF4444', icon: 'close-circle-outline' },
};

/** A status that this version of the app doesn't know shows under its stored name. */
export function hvivStatusLooks(status: string): StatusLooks {
  return (
    (HVIV_STATUSES as Partial<Record<string, StatusLooks>>)[status] ?? {
      label: status,
      color: '#7a7a7a',
      icon: 'help-circle-outline',
    }
  );
}

export const appointmentTime = ({ time }: Pick<HvivAppointment, 'time'>) => formatHourMinute24(time);

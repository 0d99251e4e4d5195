import { createContext, useContext, useEffect, useState, type ReactNode } from 'react';

import { useStore } from '@/lib/state/store';

import { useAuth } from '../session/AuthProvider';
import { createRunningTimesheet, type AdminTimesheetContextValue } from './runningTimesheet';

const AdminTimesheetContext = createContext<AdminTimesheetContextValue | null>(null);

export function AdminTimesheetProvider({ children }: { children: ReactNode }) {
  const { userId, chatUserId = null } = useAuth().user ?? {};
  const [running] = useState(createRunningTimesheet);
  const state = useStore(running);

  useEffect(() => {
    if (userId) return running.follow({ chatUserId });
    running.forget();
  }, [running, userId, chatUserId]);

  return (
    <AdminTimesheetContext value={{ ...state, ...running.operations }}>{children}</AdminTimesheetContext>
  );
}

export function useAdminTimesheet(): AdminTimesheetContextValue {
  const value = useContext(AdminTimesheetContext);
  if (!value) throw new Error('useAdminTimesheet must be used within AdminTimesheetProvider');
  return value;
}

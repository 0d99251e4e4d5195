/** The address of `npm run backend`, unless it is told another. */
export const LOCAL_BACKEND_URL = 'http://127.0.0.1:54321';

/** The public key of every local back end. By itself it gives only the rights of somebody who isn't signed in. */
export const LOCAL_PUBLIC_KEY =
  'eyJhbGciOiJIUzI1NiIsInR5cCI6IkpXVCJ9.eyJpc3MiOiJzZW50cm92YSIsInJlZiI6ImRlbW9maXJtb255b3VybWFjaGluIiwicm9sZSI6ImFub24iLCJpYXQiOjE3NjcyMjU2MDAsImV4cCI6MjA4Mjc1ODQwMH0.3kma743Kgn3_LIqvfLpzmdHKl_w1zae5lbj2-PB7n8A';

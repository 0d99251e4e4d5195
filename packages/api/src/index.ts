export { createSupabaseClient, type HostedClient, type HostedClientOptions } from './client';
export { LOCAL_BACKEND_URL, LOCAL_PUBLIC_KEY } from './localBackend';
export type { Database, Json } from './database.types';

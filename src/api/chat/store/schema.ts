/** Records are kept as JSON, and times are epoch milliseconds. Deleted messages are overwritten: some are about patients. */
export const SCHEMA = `
  PRAGMA journal_mode = WAL;
  PRAGMA secure_delete = ON;

  CREATE TABLE IF NOT EXISTS threads_local (
    id TEXT PRIMARY KEY,
    payload TEXT NOT NULL,
    updated_at INTEGER NOT NULL
  );

  CREATE TABLE IF NOT EXISTS messages_local (
    id TEXT PRIMARY KEY,
    thread_id TEXT NOT NULL,
    payload TEXT NOT NULL,
    created_at INTEGER NOT NULL,
    local_status TEXT NOT NULL DEFAULT 'synced',
    client_message_id TEXT,
    updated_at INTEGER NOT NULL
  );
  CREATE INDEX IF NOT EXISTS idx_messages_local_thread_created ON messages_local (thread_id, created_at DESC);
  CREATE INDEX IF NOT EXISTS idx_messages_local_status ON messages_local (local_status);

  CREATE TABLE IF NOT EXISTS outbox_ops (
    id TEXT PRIMARY KEY,
    op_type TEXT NOT NULL,
    thread_id TEXT NOT NULL,
    message_id TEXT,
    payload TEXT NOT NULL,
    status TEXT NOT NULL DEFAULT 'pending',
    retry_count INTEGER NOT NULL DEFAULT 0,
    next_attempt_at INTEGER NOT NULL,
    created_at INTEGER NOT NULL,
    updated_at INTEGER NOT NULL
  );
  CREATE INDEX IF NOT EXISTS idx_outbox_status_next_attempt ON outbox_ops (status, next_attempt_at);

  CREATE TABLE IF NOT EXISTS sync_state (
    key TEXT PRIMARY KEY,
    value TEXT NOT NULL,
    updated_at INTEGER NOT NULL
  );
`;

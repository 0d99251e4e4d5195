import { startTestBackend } from '../backend/testing';

/** Makes the tables that tests begin with. The back ends of all later tests only copy them. */
void startTestBackend().then((backend) => backend.stop());

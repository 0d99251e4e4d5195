import { startTestBackend } from '../backend/testing';

/** Makes the tables that every back end of a test begins with. Later ones only copy them. */
void startTestBackend().then((backend) => backend.stop());

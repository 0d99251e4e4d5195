export const getRecordingPermissionsAsync = async () => ({ status: 'undetermined' });

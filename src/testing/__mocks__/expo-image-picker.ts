export const getCameraPermissionsAsync = async () => ({ status: 'undetermined' });
export const getMediaLibraryPermissionsAsync = async () => ({ status: 'undetermined' });

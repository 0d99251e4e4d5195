import { explainError } from '@/lib/text/errorText';
import { allRows } from '@/services/data/allRows';
import { changed, type Read } from '@/services/data/reads';
import type { LocalMedia } from '@/services/pictures/media';
import { preparePicture } from '@/services/pictures/preparePicture';
import { linkForOthers } from '@/services/pictures/signedLinks';
import { uploadFile } from '@/services/pictures/uploadFile';
import { getDataClient } from '@/services/supabaseData';

export interface FleetVehicle {
  id: string;
  name: string;
  plate: string | null;
}

export interface VehicleMaintenanceRecord {
  id: string;
  vehicleId: string;
  category: string;
  title: string;
  documentPath: string;
  /** Days, such as "2026-07-04". */
  issueDate: string | null;
  expiryDate: string | null;
  createdAt: string;
}

export const VEHICLE_CATEGORIES = [
  { value: 'inspection', label: 'Inspection' },
  { value: 'registration', label: 'Registration' },
  { value: 'insurance', label: 'Insurance' },
  { value: 'repair', label: 'Repair' },
  { value: 'other', label: 'Other' },
] as const;

export const labelFor = (category: string): string =>
  VEHICLE_CATEGORIES.find(({ value }) => value === category)?.label ?? category;

const BUCKET = 'vehicle-records';
const MAX_BYTES = 15 * 1024 * 1024;

export const vehicles: Read<FleetVehicle[]> = { name: ['vehicles'], load: listVehicles, isKept: true };

export async function listVehicles(): Promise<FleetVehicle[]> {
  const { data } = await getDataClient()
    .from('fleet_vehicles')
    .select('id, name, plate')
    .eq('is_active', true)
    .order('name')
    .throwOnError();
  return data;
}

export const vehicleRecords = (vehicleId: string): Read<VehicleMaintenanceRecord[]> => ({
  name: ['vehicle-records', vehicleId],
  load: () => listRecords(vehicleId),
  isKept: true,
});

/** The newest first. */
export async function listRecords(vehicleId: string): Promise<VehicleMaintenanceRecord[]> {
  const rows = await allRows((from, to) =>
    getDataClient()
      .from('vehicle_maintenance_records')
      .select('id, vehicle_id, category, title, document_path, issue_date, expiry_date, created_at')
      .eq('vehicle_id', vehicleId)
      .order('created_at', { ascending: false })
      .order('id')
      .range(from, to)
      .throwOnError(),
  );
  return rows.map((row) => ({
    id: row.id,
    vehicleId: row.vehicle_id,
    category: row.category,
    title: row.title,
    documentPath: row.document_path,
    issueDate: row.issue_date,
    expiryDate: row.expiry_date,
    createdAt: row.created_at,
  }));
}

export const createSignedDocumentUrl = (documentPath: string): Promise<string> =>
  linkForOthers(BUCKET, documentPath);

export interface NewMaintenanceRecord {
  vehicleId: string;
  category: string;
  title: string;
  issueDate: string | null;
  expiryDate: string | null;
  file: LocalMedia;
  /** The legacy id of the person who adds the record. */
  uploadedBy: string;
}

/** Stores a photo of a vehicle's paper. A record that is sent again with the same id is stored only once. */
export async function uploadMaintenanceRecord(record: NewMaintenanceRecord, id: string): Promise<void> {
  const { vehicleId, category, title, issueDate, expiryDate, uploadedBy } = record;
  const { uri, mimeType, size = 0 } = await preparePicture(record.file);
  if (size > MAX_BYTES) throw new Error('File too large. Maximum size is 15 MB.');
  const documentPath = `${vehicleId}/${id}.${mimeType === 'image/png' ? 'png' : 'jpg'}`;
  await uploadFile({ bucket: BUCKET, path: documentPath, uri, mimeType }).catch((error) => {
    throw new Error(`Upload failed: ${explainError(error, 'Please try again.')}`, { cause: error });
  });
  const { error } = await getDataClient().from('vehicle_maintenance_records').insert({
    id,
    vehicle_id: vehicleId,
    category,
    title: title.trim(),
    document_path: documentPath,
    issue_date: issueDate,
    expiry_date: expiryDate,
    uploaded_by: uploadedBy,
  });
  // With the code 23505, the record has arrived with an earlier attempt, whose answer got lost.
  if (error && error.code !== '23505') {
    // An error without a code means that no answer came: the record may be stored, and needs its photo.
    if (error.code) await getDataClient().storage.from(BUCKET).remove([documentPath]);
    throw new Error(`Could not save record: ${explainError(error, 'Please try again.')}`, { cause: error });
  }
  changed('vehicle-records', vehicleId);
}

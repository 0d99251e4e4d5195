/** Features that aren't there yet and whose route says something else than people do. Take a line out with its feature. */
export const COMING_TITLES: Partial<Record<string, string>> = {
  AARSurvey: 'After-Event Survey',
  ChatHub: 'Messages',
  ChatSection: 'Messages',
  DispatchLite: 'Dispatch',
  GroupsHub: 'Groups',
  HVIVAppointmentDetail: 'Appointment',
  ItemRefundEditor: 'Refund',
  ProductCatalogAdmin: 'Product Catalog',
  ProjectDetail: 'Project',
  ShipEditor: 'Shipping',
  SupportContentList: 'Help',
  SupportHub: 'Help & Support',
  UniformOrderDetail: 'Uniform Order',
  UniformOrderList: 'Uniform Orders',
  UnitDetail: 'Unit',
  Changelog: 'Release Notes',
};

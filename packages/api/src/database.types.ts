// Made from backend/schema by `npm run types`.

export type Json = string | number | boolean | null | { [key: string]: Json | undefined } | Json[];

export type Database = {
  public: {
    Tables: {
      aar_campaigns: {
        Row: {
          created_at: string;
          deadline: string | null;
          event_id: string | null;
          event_name: string;
          id: string;
          questions: Json;
          status: string;
        };
        Insert: {
          created_at?: string;
          deadline?: string | null;
          event_id?: string | null;
          event_name: string;
          id?: string;
          questions?: Json;
          status?: string;
        };
        Update: {
          created_at?: string;
          deadline?: string | null;
          event_id?: string | null;
          event_name?: string;
          id?: string;
          questions?: Json;
          status?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'aar_campaigns_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['bubble_id'];
          },
        ];
      };
      aar_participants: {
        Row: {
          answered_at: string | null;
          answers: Json | null;
          campaign_id: string;
          created_at: string;
          id: string;
          status: string;
          user_id: string;
        };
        Insert: {
          answered_at?: string | null;
          answers?: Json | null;
          campaign_id: string;
          created_at?: string;
          id?: string;
          status?: string;
          user_id: string;
        };
        Update: {
          answered_at?: string | null;
          answers?: Json | null;
          campaign_id?: string;
          created_at?: string;
          id?: string;
          status?: string;
          user_id?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'aar_participants_campaign_id_fkey';
            columns: ['campaign_id'];
            isOneToOne: false;
            referencedRelation: 'aar_campaigns';
            referencedColumns: ['id'];
          },
        ];
      };
      access_changes: {
        Row: { account: string; changed_at: string };
        Insert: { account: string; changed_at?: string };
        Update: { account?: string; changed_at?: string };
        Relationships: [];
      };
      activity_events: {
        Row: {
          action: string;
          actor_id: string | null;
          actor_type: string;
          client: string | null;
          correlation_keys: Json | null;
          details: Json | null;
          entity_id: string | null;
          entity_type: string | null;
          id: string;
          kind: string;
          occurred_at: string;
          parent_event_id: string | null;
          severity: string;
          subject_id: string | null;
          summary: string | null;
          trace_id: string;
        };
        Insert: {
          action: string;
          actor_id?: string | null;
          actor_type?: string;
          client?: string | null;
          correlation_keys?: Json | null;
          details?: Json | null;
          entity_id?: string | null;
          entity_type?: string | null;
          id?: string;
          kind?: string;
          occurred_at?: string;
          parent_event_id?: string | null;
          severity?: string;
          subject_id?: string | null;
          summary?: string | null;
          trace_id?: string;
        };
        Update: {
          action?: string;
          actor_id?: string | null;
          actor_type?: string;
          client?: string | null;
          correlation_keys?: Json | null;
          details?: Json | null;
          entity_id?: string | null;
          entity_type?: string | null;
          id?: string;
          kind?: string;
          occurred_at?: string;
          parent_event_id?: string | null;
          severity?: string;
          subject_id?: string | null;
          summary?: string | null;
          trace_id?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'activity_events_actor_id_fkey';
            columns: ['actor_id'];
            isOneToOne: false;
            referencedRelation: 'users';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'activity_events_parent_event_id_fkey';
            columns: ['parent_event_id'];
            isOneToOne: false;
            referencedRelation: 'activity_events';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'activity_events_subject_id_fkey';
            columns: ['subject_id'];
            isOneToOne: false;
            referencedRelation: 'users';
            referencedColumns: ['id'];
          },
        ];
      };
      admin_group_members: {
        Row: { created_at: string; group_id: string; role: string; user_id: string };
        Insert: { created_at?: string; group_id: string; role?: string; user_id: string };
        Update: { created_at?: string; group_id?: string; role?: string; user_id?: string };
        Relationships: [
          {
            foreignKeyName: 'admin_group_members_group_id_fkey';
            columns: ['group_id'];
            isOneToOne: false;
            referencedRelation: 'admin_groups';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'admin_group_members_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'chat_users';
            referencedColumns: ['id'];
          },
        ];
      };
      admin_groups: {
        Row: {
          briefing_active: boolean;
          bubble_group_id: string | null;
          calls_active: boolean;
          created_at: string;
          description: string | null;
          escalation_active: boolean;
          google_chat_space_id: string | null;
          id: string;
          name: string;
          slug: string;
          sms_active: boolean;
        };
        Insert: {
          briefing_active?: boolean;
          bubble_group_id?: string | null;
          calls_active?: boolean;
          created_at?: string;
          description?: string | null;
          escalation_active?: boolean;
          google_chat_space_id?: string | null;
          id?: string;
          name: string;
          slug: string;
          sms_active?: boolean;
        };
        Update: {
          briefing_active?: boolean;
          bubble_group_id?: string | null;
          calls_active?: boolean;
          created_at?: string;
          description?: string | null;
          escalation_active?: boolean;
          google_chat_space_id?: string | null;
          id?: string;
          name?: string;
          slug?: string;
          sms_active?: boolean;
        };
        Relationships: [];
      };
      app_notifications: {
        Row: {
          body: string;
          category: string;
          created_at: string;
          data: Json;
          id: string;
          read: boolean;
          read_at: string | null;
          title: string;
          user_id: string;
        };
        Insert: {
          body: string;
          category: string;
          created_at?: string;
          data?: Json;
          id?: string;
          read?: boolean;
          read_at?: string | null;
          title: string;
          user_id: string;
        };
        Update: {
          body?: string;
          category?: string;
          created_at?: string;
          data?: Json;
          id?: string;
          read?: boolean;
          read_at?: string | null;
          title?: string;
          user_id?: string;
        };
        Relationships: [];
      };
      app_settings: {
        Row: { key: string; updated_at: string; value: Json };
        Insert: { key: string; updated_at?: string; value: Json };
        Update: { key?: string; updated_at?: string; value?: Json };
        Relationships: [];
      };
      attachments: {
        Row: {
          created_at: string;
          file_name: string;
          file_size: number | null;
          id: string;
          message_id: string;
          mime_type: string;
          url: string;
        };
        Insert: {
          created_at?: string;
          file_name: string;
          file_size?: number | null;
          id?: string;
          message_id: string;
          mime_type: string;
          url: string;
        };
        Update: {
          created_at?: string;
          file_name?: string;
          file_size?: number | null;
          id?: string;
          message_id?: string;
          mime_type?: string;
          url?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'attachments_message_id_fkey';
            columns: ['message_id'];
            isOneToOne: false;
            referencedRelation: 'messages';
            referencedColumns: ['id'];
          },
        ];
      };
      availability_blocks: {
        Row: {
          created_at: string;
          ends_at: string;
          id: string;
          reason: string | null;
          shift_id: string | null;
          source: string;
          starts_at: string;
          user_id: string;
        };
        Insert: {
          created_at?: string;
          ends_at: string;
          id?: string;
          reason?: string | null;
          shift_id?: string | null;
          source?: string;
          starts_at: string;
          user_id: string;
        };
        Update: {
          created_at?: string;
          ends_at?: string;
          id?: string;
          reason?: string | null;
          shift_id?: string | null;
          source?: string;
          starts_at?: string;
          user_id?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'availability_blocks_shift_id_fkey';
            columns: ['shift_id'];
            isOneToOne: false;
            referencedRelation: 'shifts';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'availability_blocks_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'users';
            referencedColumns: ['id'];
          },
        ];
      };
      bingo_completions: {
        Row: {
          cell_index: number;
          completed_at: string;
          completed_by: string | null;
          completed_by_name: string | null;
          facility_bubble_id: string;
          facility_name: string | null;
          game_id: string;
          id: string;
        };
        Insert: {
          cell_index: number;
          completed_at?: string;
          completed_by?: string | null;
          completed_by_name?: string | null;
          facility_bubble_id: string;
          facility_name?: string | null;
          game_id: string;
          id?: string;
        };
        Update: {
          cell_index?: number;
          completed_at?: string;
          completed_by?: string | null;
          completed_by_name?: string | null;
          facility_bubble_id?: string;
          facility_name?: string | null;
          game_id?: string;
          id?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'bingo_completions_game_id_fkey';
            columns: ['game_id'];
            isOneToOne: false;
            referencedRelation: 'bingo_games';
            referencedColumns: ['id'];
          },
        ];
      };
      bingo_games: {
        Row: {
          completed_at: string | null;
          created_at: string;
          created_by: string | null;
          created_by_name: string | null;
          event_id: string;
          id: string;
          items: string[];
          status: string;
          winner_facility: string | null;
          winner_name: string | null;
        };
        Insert: {
          completed_at?: string | null;
          created_at?: string;
          created_by?: string | null;
          created_by_name?: string | null;
          event_id: string;
          id?: string;
          items: string[];
          status?: string;
          winner_facility?: string | null;
          winner_name?: string | null;
        };
        Update: {
          completed_at?: string | null;
          created_at?: string;
          created_by?: string | null;
          created_by_name?: string | null;
          event_id?: string;
          id?: string;
          items?: string[];
          status?: string;
          winner_facility?: string | null;
          winner_name?: string | null;
        };
        Relationships: [
          {
            foreignKeyName: 'bingo_games_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['bubble_id'];
          },
        ];
      };
      blocked_dates: {
        Row: {
          blocked_by: string | null;
          closure_type: string;
          created_at: string;
          date: string;
          id: string;
          reason: string | null;
          removed_at: string | null;
          removed_by: string | null;
          state: string | null;
        };
        Insert: {
          blocked_by?: string | null;
          closure_type?: string;
          created_at?: string;
          date: string;
          id?: string;
          reason?: string | null;
          removed_at?: string | null;
          removed_by?: string | null;
          state?: string | null;
        };
        Update: {
          blocked_by?: string | null;
          closure_type?: string;
          created_at?: string;
          date?: string;
          id?: string;
          reason?: string | null;
          removed_at?: string | null;
          removed_by?: string | null;
          state?: string | null;
        };
        Relationships: [
          {
            foreignKeyName: 'blocked_dates_state_fkey';
            columns: ['state'];
            isOneToOne: false;
            referencedRelation: 'us_states';
            referencedColumns: ['abbreviation'];
          },
        ];
      };
      cad_event_activity_acks: {
        Row: {
          created_at: string;
          entry_id: string;
          id: string;
          user_id: string;
          user_initials: string | null;
          user_name: string | null;
        };
        Insert: {
          created_at?: string;
          entry_id: string;
          id?: string;
          user_id: string;
          user_initials?: string | null;
          user_name?: string | null;
        };
        Update: {
          created_at?: string;
          entry_id?: string;
          id?: string;
          user_id?: string;
          user_initials?: string | null;
          user_name?: string | null;
        };
        Relationships: [
          {
            foreignKeyName: 'cad_event_activity_acks_entry_id_fkey';
            columns: ['entry_id'];
            isOneToOne: false;
            referencedRelation: 'cad_event_activity_log';
            referencedColumns: ['id'];
          },
        ];
      };
      cad_event_activity_log: {
        Row: {
          actor_id: string | null;
          actor_initials: string | null;
          actor_name: string | null;
          body: string;
          event_id: string;
          id: string;
          logged_at: string;
          source: string;
          source_type: string | null;
        };
        Insert: {
          actor_id?: string | null;
          actor_initials?: string | null;
          actor_name?: string | null;
          body: string;
          event_id: string;
          id?: string;
          logged_at?: string;
          source?: string;
          source_type?: string | null;
        };
        Update: {
          actor_id?: string | null;
          actor_initials?: string | null;
          actor_name?: string | null;
          body?: string;
          event_id?: string;
          id?: string;
          logged_at?: string;
          source?: string;
          source_type?: string | null;
        };
        Relationships: [
          {
            foreignKeyName: 'cad_event_activity_log_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['bubble_id'];
          },
        ];
      };
      cad_incident_logs: {
        Row: {
          action: string;
          action_type: string | null;
          actor_id: string | null;
          actor_initials: string | null;
          bubble_synced: boolean;
          id: string;
          incident_id: string;
          logged_at: string;
          unit_id_searchable: string | null;
        };
        Insert: {
          action: string;
          action_type?: string | null;
          actor_id?: string | null;
          actor_initials?: string | null;
          bubble_synced?: boolean;
          id?: string;
          incident_id: string;
          logged_at?: string;
          unit_id_searchable?: string | null;
        };
        Update: {
          action?: string;
          action_type?: string | null;
          actor_id?: string | null;
          actor_initials?: string | null;
          bubble_synced?: boolean;
          id?: string;
          incident_id?: string;
          logged_at?: string;
          unit_id_searchable?: string | null;
        };
        Relationships: [
          {
            foreignKeyName: 'cad_incident_logs_incident_id_fkey';
            columns: ['incident_id'];
            isOneToOne: false;
            referencedRelation: 'cad_incidents';
            referencedColumns: ['id'];
          },
        ];
      };
      cad_incidents: {
        Row: {
          bubble_id: string | null;
          call_type: string | null;
          call_type_label: string | null;
          created_at: string;
          created_by: string | null;
          created_by_initials: string | null;
          created_by_name: string | null;
          destination_facility: string | null;
          details: string | null;
          disposition: string | null;
          event_id: string | null;
          id: string;
          incident_num: number | null;
          involved_units: string[];
          is_attended: boolean;
          location: string | null;
          location_ai_confidence: number | null;
          location_ai_source: string | null;
          location_edited: boolean;
          location_id: string | null;
          location_lat: number | null;
          location_lng: number | null;
          priority: number | null;
          source: string | null;
          status: string;
          updated_at: string;
        };
        Insert: {
          bubble_id?: string | null;
          call_type?: string | null;
          call_type_label?: string | null;
          created_at?: string;
          created_by?: string | null;
          created_by_initials?: string | null;
          created_by_name?: string | null;
          destination_facility?: string | null;
          details?: string | null;
          disposition?: string | null;
          event_id?: string | null;
          id?: string;
          incident_num?: number | null;
          involved_units?: string[];
          is_attended?: boolean;
          location?: string | null;
          location_ai_confidence?: number | null;
          location_ai_source?: string | null;
          location_edited?: boolean;
          location_id?: string | null;
          location_lat?: number | null;
          location_lng?: number | null;
          priority?: number | null;
          source?: string | null;
          status?: string;
          updated_at?: string;
        };
        Update: {
          bubble_id?: string | null;
          call_type?: string | null;
          call_type_label?: string | null;
          created_at?: string;
          created_by?: string | null;
          created_by_initials?: string | null;
          created_by_name?: string | null;
          destination_facility?: string | null;
          details?: string | null;
          disposition?: string | null;
          event_id?: string | null;
          id?: string;
          incident_num?: number | null;
          involved_units?: string[];
          is_attended?: boolean;
          location?: string | null;
          location_ai_confidence?: number | null;
          location_ai_source?: string | null;
          location_edited?: boolean;
          location_id?: string | null;
          location_lat?: number | null;
          location_lng?: number | null;
          priority?: number | null;
          source?: string | null;
          status?: string;
          updated_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'cad_incidents_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['bubble_id'];
          },
        ];
      };
      cad_location_history: {
        Row: {
          accuracy_meters: number | null;
          bubble_user_id: string;
          created_at: string;
          crew_slot: string | null;
          display_name: string | null;
          id: number;
          latitude: number;
          longitude: number;
          recorded_at: string;
          shift_id: string | null;
          unit_id: string;
        };
        Insert: {
          accuracy_meters?: number | null;
          bubble_user_id: string;
          created_at?: string;
          crew_slot?: string | null;
          display_name?: string | null;
          latitude: number;
          longitude: number;
          recorded_at: string;
          shift_id?: string | null;
          unit_id: string;
        };
        Update: {
          accuracy_meters?: number | null;
          bubble_user_id?: string;
          created_at?: string;
          crew_slot?: string | null;
          display_name?: string | null;
          latitude?: number;
          longitude?: number;
          recorded_at?: string;
          shift_id?: string | null;
          unit_id?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'cad_location_history_unit_id_fkey';
            columns: ['unit_id'];
            isOneToOne: false;
            referencedRelation: 'cad_units';
            referencedColumns: ['id'];
          },
        ];
      };
      cad_reference_locations: {
        Row: {
          coordinates: Json;
          created_at: string;
          event_id: string | null;
          fill_color: string | null;
          fill_opacity: number | null;
          geometry_type: string | null;
          id: string;
          location_subtype: string | null;
          name: string | null;
          stroke_color: string | null;
          stroke_dash: string | null;
          stroke_width: number | null;
          updated_at: string;
        };
        Insert: {
          coordinates?: Json;
          created_at?: string;
          event_id?: string | null;
          fill_color?: string | null;
          fill_opacity?: number | null;
          geometry_type?: string | null;
          id?: string;
          location_subtype?: string | null;
          name?: string | null;
          stroke_color?: string | null;
          stroke_dash?: string | null;
          stroke_width?: number | null;
          updated_at?: string;
        };
        Update: {
          coordinates?: Json;
          created_at?: string;
          event_id?: string | null;
          fill_color?: string | null;
          fill_opacity?: number | null;
          geometry_type?: string | null;
          id?: string;
          location_subtype?: string | null;
          name?: string | null;
          stroke_color?: string | null;
          stroke_dash?: string | null;
          stroke_width?: number | null;
          updated_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'cad_reference_locations_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['bubble_id'];
          },
        ];
      };
      cad_unit_crew_locations: {
        Row: {
          bubble_user_id: string;
          crew_slot: string | null;
          display_name: string | null;
          id: string;
          last_gps_update: string;
          latitude: number;
          longitude: number;
          unit_id: string;
          updated_at: string;
        };
        Insert: {
          bubble_user_id: string;
          crew_slot?: string | null;
          display_name?: string | null;
          id?: string;
          last_gps_update: string;
          latitude: number;
          longitude: number;
          unit_id: string;
          updated_at?: string;
        };
        Update: {
          bubble_user_id?: string;
          crew_slot?: string | null;
          display_name?: string | null;
          id?: string;
          last_gps_update?: string;
          latitude?: number;
          longitude?: number;
          unit_id?: string;
          updated_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'cad_unit_crew_locations_unit_id_fkey';
            columns: ['unit_id'];
            isOneToOne: false;
            referencedRelation: 'cad_units';
            referencedColumns: ['id'];
          },
        ];
      };
      cad_unit_history_log: {
        Row: {
          actor_id: string | null;
          actor_initials: string | null;
          body: string;
          entry_type: string;
          event_id: string | null;
          id: string;
          logged_at: string;
          unit_id: string;
        };
        Insert: {
          actor_id?: string | null;
          actor_initials?: string | null;
          body: string;
          entry_type?: string;
          event_id?: string | null;
          id?: string;
          logged_at?: string;
          unit_id: string;
        };
        Update: {
          actor_id?: string | null;
          actor_initials?: string | null;
          body?: string;
          entry_type?: string;
          event_id?: string | null;
          id?: string;
          logged_at?: string;
          unit_id?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'cad_unit_history_log_unit_id_fkey';
            columns: ['unit_id'];
            isOneToOne: false;
            referencedRelation: 'cad_units';
            referencedColumns: ['id'];
          },
        ];
      };
      cad_units: {
        Row: {
          active_incident_bubble_id: string | null;
          active_incident_id: string | null;
          asset_type: string | null;
          bubble_id: string;
          created_at: string;
          crew_1: string | null;
          crew_2: string | null;
          crew_data: Json | null;
          crew_names: string | null;
          current_latitude: number | null;
          current_longitude: number | null;
          event_id: string | null;
          id: string;
          last_gps_update: string | null;
          meal_counter: number;
          next_shift_start: string | null;
          oos_location: string | null;
          oos_notes: string | null;
          oos_reason: string | null;
          post: string | null;
          shift_end: string | null;
          status: string;
          status_changed_at: string | null;
          sync_source: string | null;
          total_responses: number;
          transport_mode: string | null;
          unit_id_searchable: string | null;
          unit_type: string | null;
          updated_at: string;
        };
        Insert: {
          active_incident_bubble_id?: string | null;
          active_incident_id?: string | null;
          asset_type?: string | null;
          bubble_id: string;
          created_at?: string;
          crew_1?: string | null;
          crew_2?: string | null;
          crew_data?: Json | null;
          crew_names?: string | null;
          current_latitude?: number | null;
          current_longitude?: number | null;
          event_id?: string | null;
          id?: string;
          last_gps_update?: string | null;
          meal_counter?: number;
          next_shift_start?: string | null;
          oos_location?: string | null;
          oos_notes?: string | null;
          oos_reason?: string | null;
          post?: string | null;
          shift_end?: string | null;
          status?: string;
          status_changed_at?: string | null;
          sync_source?: string | null;
          total_responses?: number;
          transport_mode?: string | null;
          unit_id_searchable?: string | null;
          unit_type?: string | null;
          updated_at?: string;
        };
        Update: {
          active_incident_bubble_id?: string | null;
          active_incident_id?: string | null;
          asset_type?: string | null;
          bubble_id?: string;
          created_at?: string;
          crew_1?: string | null;
          crew_2?: string | null;
          crew_data?: Json | null;
          crew_names?: string | null;
          current_latitude?: number | null;
          current_longitude?: number | null;
          event_id?: string | null;
          id?: string;
          last_gps_update?: string | null;
          meal_counter?: number;
          next_shift_start?: string | null;
          oos_location?: string | null;
          oos_notes?: string | null;
          oos_reason?: string | null;
          post?: string | null;
          shift_end?: string | null;
          status?: string;
          status_changed_at?: string | null;
          sync_source?: string | null;
          total_responses?: number;
          transport_mode?: string | null;
          unit_id_searchable?: string | null;
          unit_type?: string | null;
          updated_at?: string;
        };
        Relationships: [];
      };
      campaigns: {
        Row: {
          bubble_id: string | null;
          candidates: string[] | null;
          clicks: number | null;
          created_date: string | null;
          details_and_requirements: string | null;
          id: string;
          positions: string[] | null;
          state: string | null;
          status: string;
          title: string | null;
        };
        Insert: {
          bubble_id?: string | null;
          candidates?: string[] | null;
          clicks?: number | null;
          created_date?: string | null;
          details_and_requirements?: string | null;
          id?: string;
          positions?: string[] | null;
          state?: string | null;
          status?: string;
          title?: string | null;
        };
        Update: {
          bubble_id?: string | null;
          candidates?: string[] | null;
          clicks?: number | null;
          created_date?: string | null;
          details_and_requirements?: string | null;
          id?: string;
          positions?: string[] | null;
          state?: string | null;
          status?: string;
          title?: string | null;
        };
        Relationships: [];
      };
      candidates: {
        Row: {
          applied_at: string | null;
          applied_position: string | null;
          bubble_id: string | null;
          cert_lic: string | null;
          created_at: string;
          created_date: string | null;
          email: string | null;
          first_name: string | null;
          full_name: string | null;
          home_city: string | null;
          home_state: string | null;
          id: string;
          last_name: string | null;
          onboarded_user_id: string | null;
          phone: string | null;
          ref1_email: string | null;
          ref1_name: string | null;
          ref1_phone: string | null;
          ref2_email: string | null;
          ref2_name: string | null;
          ref2_phone: string | null;
          rejection_email_sent_at: string | null;
          resume: string | null;
          source: string | null;
          source_campaign: string | null;
          source_campaign_id: string | null;
          status: string;
          welcome_email_sent_at: string | null;
        };
        Insert: {
          applied_position?: string | null;
          bubble_id?: string | null;
          cert_lic?: string | null;
          created_at?: string;
          created_date?: string | null;
          email?: string | null;
          first_name?: string | null;
          full_name?: string | null;
          home_city?: string | null;
          home_state?: string | null;
          id?: string;
          last_name?: string | null;
          onboarded_user_id?: string | null;
          phone?: string | null;
          ref1_email?: string | null;
          ref1_name?: string | null;
          ref1_phone?: string | null;
          ref2_email?: string | null;
          ref2_name?: string | null;
          ref2_phone?: string | null;
          rejection_email_sent_at?: string | null;
          resume?: string | null;
          source?: string | null;
          source_campaign?: string | null;
          source_campaign_id?: string | null;
          status?: string;
          welcome_email_sent_at?: string | null;
        };
        Update: {
          applied_position?: string | null;
          bubble_id?: string | null;
          cert_lic?: string | null;
          created_at?: string;
          created_date?: string | null;
          email?: string | null;
          first_name?: string | null;
          full_name?: string | null;
          home_city?: string | null;
          home_state?: string | null;
          id?: string;
          last_name?: string | null;
          onboarded_user_id?: string | null;
          phone?: string | null;
          ref1_email?: string | null;
          ref1_name?: string | null;
          ref1_phone?: string | null;
          ref2_email?: string | null;
          ref2_name?: string | null;
          ref2_phone?: string | null;
          rejection_email_sent_at?: string | null;
          resume?: string | null;
          source?: string | null;
          source_campaign?: string | null;
          source_campaign_id?: string | null;
          status?: string;
          welcome_email_sent_at?: string | null;
        };
        Relationships: [
          {
            foreignKeyName: 'candidates_onboarded_user_id_fkey';
            columns: ['onboarded_user_id'];
            isOneToOne: false;
            referencedRelation: 'users';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'candidates_source_campaign_id_fkey';
            columns: ['source_campaign_id'];
            isOneToOne: false;
            referencedRelation: 'campaigns';
            referencedColumns: ['id'];
          },
        ];
      };
      changelog: {
        Row: {
          category: string;
          description: string;
          id: string;
          legacy_id: string | null;
          platform: string;
          published_at: string;
          tags: string[] | null;
          title: string;
          version: string | null;
        };
        Insert: {
          category: string;
          description: string;
          id?: string;
          legacy_id?: string | null;
          platform: string;
          published_at?: string;
          tags?: string[] | null;
          title: string;
          version?: string | null;
        };
        Update: {
          category?: string;
          description?: string;
          id?: string;
          legacy_id?: string | null;
          platform?: string;
          published_at?: string;
          tags?: string[] | null;
          title?: string;
          version?: string | null;
        };
        Relationships: [];
      };
      chart_cards: {
        Row: {
          alcohol_involved: boolean;
          bubble_id: string | null;
          care_team: string[];
          chart_status: string;
          chief_complaint: string | null;
          consult_requested: boolean;
          created_by: string | null;
          deletion_status: string | null;
          discharge_time: string | null;
          disposition: string | null;
          event_id: string | null;
          guardian: Json | null;
          id: string;
          incident_id: string | null;
          intake_provider: string | null;
          intake_time: string | null;
          is_alert: boolean | null;
          is_fast_track: boolean;
          linked_unit: string | null;
          minor: boolean;
          patient_age: number | null;
          patient_name: string | null;
          patient_sex: string | null;
          pending_transport: boolean;
          revision_requested: boolean;
          search_name: string | null;
          slug: string | null;
          transfer_requested: boolean;
          treatment_facility: string | null;
          triage_level: string | null;
          trigger_treatments: string[];
          wristband_id: string | null;
        };
        Insert: {
          alcohol_involved: boolean;
          bubble_id?: string | null;
          care_team: string[];
          chart_status: string;
          chief_complaint?: string | null;
          consult_requested: boolean;
          created_by?: string | null;
          deletion_status?: string | null;
          discharge_time?: string | null;
          disposition?: string | null;
          event_id?: string | null;
          guardian?: Json | null;
          id: string;
          incident_id?: string | null;
          intake_provider?: string | null;
          intake_time?: string | null;
          is_alert?: boolean | null;
          is_fast_track: boolean;
          linked_unit?: string | null;
          minor: boolean;
          patient_age?: number | null;
          patient_name?: string | null;
          patient_sex?: string | null;
          pending_transport: boolean;
          revision_requested: boolean;
          search_name?: string | null;
          slug?: string | null;
          transfer_requested: boolean;
          treatment_facility?: string | null;
          triage_level?: string | null;
          trigger_treatments: string[];
          wristband_id?: string | null;
        };
        Update: {
          alcohol_involved?: boolean;
          bubble_id?: string | null;
          care_team?: string[];
          chart_status?: string;
          chief_complaint?: string | null;
          consult_requested?: boolean;
          created_by?: string | null;
          deletion_status?: string | null;
          discharge_time?: string | null;
          disposition?: string | null;
          event_id?: string | null;
          guardian?: Json | null;
          id?: string;
          incident_id?: string | null;
          intake_provider?: string | null;
          intake_time?: string | null;
          is_alert?: boolean | null;
          is_fast_track?: boolean;
          linked_unit?: string | null;
          minor?: boolean;
          patient_age?: number | null;
          patient_name?: string | null;
          patient_sex?: string | null;
          pending_transport?: boolean;
          revision_requested?: boolean;
          search_name?: string | null;
          slug?: string | null;
          transfer_requested?: boolean;
          treatment_facility?: string | null;
          triage_level?: string | null;
          trigger_treatments?: string[];
          wristband_id?: string | null;
        };
        Relationships: [
          {
            foreignKeyName: 'chart_cards_id_fkey';
            columns: ['id'];
            isOneToOne: true;
            referencedRelation: 'charts';
            referencedColumns: ['id'];
          },
        ];
      };
      chart_completion_log: {
        Row: {
          action: string;
          actor_id: string | null;
          chart_id: string;
          created_at: string;
          id: string;
          subject: string | null;
        };
        Insert: {
          action: string;
          actor_id?: string | null;
          chart_id: string;
          created_at?: string;
          id?: string;
          subject?: string | null;
        };
        Update: {
          action?: string;
          actor_id?: string | null;
          chart_id?: string;
          created_at?: string;
          id?: string;
          subject?: string | null;
        };
        Relationships: [
          {
            foreignKeyName: 'chart_completion_log_chart_id_fkey';
            columns: ['chart_id'];
            isOneToOne: false;
            referencedRelation: 'charts';
            referencedColumns: ['id'];
          },
        ];
      };
      chart_injuries: {
        Row: {
          body_coords: Json | null;
          body_region: string | null;
          body_side: string | null;
          body_subregion: string | null;
          changed_at: string | null;
          changed_by: string | null;
          chart_id: string;
          created_at: string;
          entered_by: string | null;
          id: string;
          injury_type: string | null;
          notes: string | null;
          photo_url: string | null;
        };
        Insert: {
          body_coords?: Json | null;
          body_region?: string | null;
          body_side?: string | null;
          body_subregion?: string | null;
          changed_at?: string | null;
          changed_by?: string | null;
          chart_id: string;
          created_at?: string;
          entered_by?: string | null;
          id?: string;
          injury_type?: string | null;
          notes?: string | null;
          photo_url?: string | null;
        };
        Update: {
          body_coords?: Json | null;
          body_region?: string | null;
          body_side?: string | null;
          body_subregion?: string | null;
          changed_at?: string | null;
          changed_by?: string | null;
          chart_id?: string;
          created_at?: string;
          entered_by?: string | null;
          id?: string;
          injury_type?: string | null;
          notes?: string | null;
          photo_url?: string | null;
        };
        Relationships: [
          {
            foreignKeyName: 'chart_injuries_chart_id_fkey';
            columns: ['chart_id'];
            isOneToOne: false;
            referencedRelation: 'charts';
            referencedColumns: ['id'];
          },
        ];
      };
      chart_native_attachments: {
        Row: {
          chart_id: string;
          file_category: string | null;
          file_label: string | null;
          file_url: string;
          id: string;
          uploaded_at: string;
          uploaded_by: string | null;
        };
        Insert: {
          chart_id: string;
          file_category?: string | null;
          file_label?: string | null;
          file_url: string;
          id?: string;
          uploaded_at?: string;
          uploaded_by?: string | null;
        };
        Update: {
          chart_id?: string;
          file_category?: string | null;
          file_label?: string | null;
          file_url?: string;
          id?: string;
          uploaded_at?: string;
          uploaded_by?: string | null;
        };
        Relationships: [
          {
            foreignKeyName: 'chart_native_attachments_chart_id_fkey';
            columns: ['chart_id'];
            isOneToOne: false;
            referencedRelation: 'charts';
            referencedColumns: ['id'];
          },
        ];
      };
      chart_signatures: {
        Row: {
          chart_id: string;
          entered_by: string | null;
          id: string;
          refused_to_sign: boolean;
          refused_to_sign_reason: string | null;
          sig_type: string;
          signature_data: string | null;
          signed_at: string;
          signer_name: string | null;
          signer_relation: string | null;
          statement: string | null;
        };
        Insert: {
          chart_id: string;
          entered_by?: string | null;
          id?: string;
          refused_to_sign?: boolean;
          refused_to_sign_reason?: string | null;
          sig_type: string;
          signature_data?: string | null;
          signed_at?: string;
          signer_name?: string | null;
          signer_relation?: string | null;
          statement?: string | null;
        };
        Update: {
          chart_id?: string;
          entered_by?: string | null;
          id?: string;
          refused_to_sign?: boolean;
          refused_to_sign_reason?: string | null;
          sig_type?: string;
          signature_data?: string | null;
          signed_at?: string;
          signer_name?: string | null;
          signer_relation?: string | null;
          statement?: string | null;
        };
        Relationships: [
          {
            foreignKeyName: 'chart_signatures_chart_id_fkey';
            columns: ['chart_id'];
            isOneToOne: false;
            referencedRelation: 'charts';
            referencedColumns: ['id'];
          },
        ];
      };
      chart_smart_phrases: {
        Row: {
          category: string | null;
          content: string;
          id: string;
          is_shared: boolean;
          label: string;
          trigger: string;
        };
        Insert: {
          category?: string | null;
          content: string;
          id?: string;
          is_shared?: boolean;
          label: string;
          trigger: string;
        };
        Update: {
          category?: string | null;
          content?: string;
          id?: string;
          is_shared?: boolean;
          label?: string;
          trigger?: string;
        };
        Relationships: [];
      };
      chart_treatments: {
        Row: {
          changed_at: string | null;
          changed_by: string | null;
          chart_id: string;
          created_at: string;
          entered_by: string | null;
          id: string;
          is_noted: boolean;
          iv_body_coords: Json | null;
          iv_gauge: string | null;
          iv_site: string | null;
          med_dose: string | null;
          med_dose_unit: string | null;
          med_location: string | null;
          med_name: string | null;
          med_route: string | null;
          notes: string | null;
          otc_dose: string | null;
          otc_name: string | null;
          oxygen_device: string | null;
          oxygen_lpm: number | null;
          performed_at: string;
          performed_by: string | null;
          suture_count: number | null;
          suture_location: string | null;
          treatment_type: string;
        };
        Insert: {
          changed_at?: string | null;
          changed_by?: string | null;
          chart_id: string;
          created_at?: string;
          entered_by?: string | null;
          id?: string;
          is_noted?: boolean;
          iv_body_coords?: Json | null;
          iv_gauge?: string | null;
          iv_site?: string | null;
          med_dose?: string | null;
          med_dose_unit?: string | null;
          med_location?: string | null;
          med_name?: string | null;
          med_route?: string | null;
          notes?: string | null;
          otc_dose?: string | null;
          otc_name?: string | null;
          oxygen_device?: string | null;
          oxygen_lpm?: number | null;
          performed_at: string;
          performed_by?: string | null;
          suture_count?: number | null;
          suture_location?: string | null;
          treatment_type: string;
        };
        Update: {
          changed_at?: string | null;
          changed_by?: string | null;
          chart_id?: string;
          created_at?: string;
          entered_by?: string | null;
          id?: string;
          is_noted?: boolean;
          iv_body_coords?: Json | null;
          iv_gauge?: string | null;
          iv_site?: string | null;
          med_dose?: string | null;
          med_dose_unit?: string | null;
          med_location?: string | null;
          med_name?: string | null;
          med_route?: string | null;
          notes?: string | null;
          otc_dose?: string | null;
          otc_name?: string | null;
          oxygen_device?: string | null;
          oxygen_lpm?: number | null;
          performed_at?: string;
          performed_by?: string | null;
          suture_count?: number | null;
          suture_location?: string | null;
          treatment_type?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'chart_treatments_chart_id_fkey';
            columns: ['chart_id'];
            isOneToOne: false;
            referencedRelation: 'charts';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'chart_treatments_performed_by_fkey';
            columns: ['performed_by'];
            isOneToOne: false;
            referencedRelation: 'chat_users';
            referencedColumns: ['id'];
          },
        ];
      };
      chart_vitals: {
        Row: {
          blood_glucose: number | null;
          changed_at: string | null;
          changed_by: string | null;
          chart_id: string;
          created_at: string;
          diastolic_bp: number | null;
          entered_by: string | null;
          etco2: number | null;
          heart_rate: number | null;
          hr_quality: string | null;
          hr_rhythm: string | null;
          id: string;
          notes: string | null;
          recorded_at: string;
          recorded_by: string | null;
          resp_effort: string | null;
          resp_quality: string | null;
          resp_rate: number | null;
          spo2: number | null;
          systolic_bp: number | null;
          temperature: number | null;
        };
        Insert: {
          blood_glucose?: number | null;
          changed_at?: string | null;
          changed_by?: string | null;
          chart_id: string;
          created_at?: string;
          diastolic_bp?: number | null;
          entered_by?: string | null;
          etco2?: number | null;
          heart_rate?: number | null;
          hr_quality?: string | null;
          hr_rhythm?: string | null;
          id?: string;
          notes?: string | null;
          recorded_at: string;
          recorded_by?: string | null;
          resp_effort?: string | null;
          resp_quality?: string | null;
          resp_rate?: number | null;
          spo2?: number | null;
          systolic_bp?: number | null;
          temperature?: number | null;
        };
        Update: {
          blood_glucose?: number | null;
          changed_at?: string | null;
          changed_by?: string | null;
          chart_id?: string;
          created_at?: string;
          diastolic_bp?: number | null;
          entered_by?: string | null;
          etco2?: number | null;
          heart_rate?: number | null;
          hr_quality?: string | null;
          hr_rhythm?: string | null;
          id?: string;
          notes?: string | null;
          recorded_at?: string;
          recorded_by?: string | null;
          resp_effort?: string | null;
          resp_quality?: string | null;
          resp_rate?: number | null;
          spo2?: number | null;
          systolic_bp?: number | null;
          temperature?: number | null;
        };
        Relationships: [
          {
            foreignKeyName: 'chart_vitals_chart_id_fkey';
            columns: ['chart_id'];
            isOneToOne: false;
            referencedRelation: 'charts';
            referencedColumns: ['id'];
          },
        ];
      };
      charts: {
        Row: {
          alcohol_involved: boolean | null;
          allergies: string | null;
          arrival_method: string | null;
          arrival_staff_detail: string | null;
          bubble_id: string | null;
          changed_at: string | null;
          chart_completed_at: string | null;
          chart_completed_by: string | null;
          chart_review_revision_requested: boolean | null;
          chart_status: string | null;
          chief_complaint: string | null;
          consult_requested: boolean | null;
          created_at: string;
          created_by: string | null;
          decisional_capacity_bool: boolean | null;
          deletion_approved_at: string | null;
          deletion_approved_by: string | null;
          deletion_decided_by: string | null;
          deletion_requested_at: string | null;
          deletion_requested_by: string | null;
          deletion_status: string | null;
          destination_hospital: string | null;
          discharge_time: string | null;
          disposition: string | null;
          disposition_at: string | null;
          disposition_capacity_ack: boolean | null;
          disposition_care_suggested: string | null;
          disposition_last_seen_status: string | null;
          disposition_narrative: string | null;
          disposition_parties_notified: string[] | null;
          disposition_refusal_reason: string | null;
          disposition_set_by: string | null;
          drug_names: string[] | null;
          drug_reported_by: string | null;
          drugs_on_board: boolean | null;
          fast_track_interventions: string[] | null;
          field_report: string | null;
          general_impression: string | null;
          id: string;
          identifying_marks: string | null;
          incident_record: string | null;
          incident_type: string | null;
          intake_notes: string | null;
          intake_provider: string | null;
          intake_time: string | null;
          is_alert: boolean | null;
          is_deleted: boolean | null;
          is_fast_track: boolean | null;
          linked_incident: string | null;
          linked_unit: string | null;
          manager_notified: boolean | null;
          met_by_unit: string | null;
          minor: boolean | null;
          offsite_transport_agency: string | null;
          offsite_transport_destination: string | null;
          patient_age: string | null;
          patient_care_team: string[];
          patient_category: string | null;
          patient_deceased: boolean | null;
          patient_dob: string | null;
          patient_first_name: string | null;
          patient_last_name: string | null;
          patient_record: string | null;
          patient_sex: string | null;
          patient_type: string | null;
          pending_transport: boolean | null;
          pending_transport_at: string | null;
          raw_bubble_data: Json | null;
          reference_event: string | null;
          search_name: string | null;
          seat_label: string | null;
          slug: string | null;
          staff_department: string | null;
          transfer_notes: string | null;
          transfer_reason: string | null;
          transfer_requested: boolean | null;
          transfer_requested_at: string | null;
          transport_level: string | null;
          transport_unit_id: string | null;
          treatment_facility: string | null;
          treatment_notes: string | null;
          triage_level: string | null;
          triage_tag: string | null;
          unknown_descriptor: string | null;
          unknown_photo_url: string | null;
          unknown_pseudonym: string | null;
          wristband_id: string | null;
          zone_id: string | null;
        };
        Insert: {
          alcohol_involved?: boolean | null;
          allergies?: string | null;
          arrival_method?: string | null;
          arrival_staff_detail?: string | null;
          bubble_id?: string | null;
          changed_at?: string | null;
          chart_completed_at?: string | null;
          chart_completed_by?: string | null;
          chart_review_revision_requested?: boolean | null;
          chart_status?: string | null;
          chief_complaint?: string | null;
          consult_requested?: boolean | null;
          created_at?: string;
          created_by?: string | null;
          decisional_capacity_bool?: boolean | null;
          deletion_approved_at?: string | null;
          deletion_approved_by?: string | null;
          deletion_decided_by?: string | null;
          deletion_requested_at?: string | null;
          deletion_requested_by?: string | null;
          deletion_status?: string | null;
          destination_hospital?: string | null;
          discharge_time?: string | null;
          disposition?: string | null;
          disposition_at?: string | null;
          disposition_capacity_ack?: boolean | null;
          disposition_care_suggested?: string | null;
          disposition_last_seen_status?: string | null;
          disposition_narrative?: string | null;
          disposition_parties_notified?: string[] | null;
          disposition_refusal_reason?: string | null;
          disposition_set_by?: string | null;
          drug_names?: string[] | null;
          drug_reported_by?: string | null;
          drugs_on_board?: boolean | null;
          fast_track_interventions?: string[] | null;
          field_report?: string | null;
          general_impression?: string | null;
          id?: string;
          identifying_marks?: string | null;
          incident_record?: string | null;
          incident_type?: string | null;
          intake_notes?: string | null;
          intake_provider?: string | null;
          intake_time?: string | null;
          is_alert?: boolean | null;
          is_deleted?: boolean | null;
          is_fast_track?: boolean | null;
          linked_incident?: string | null;
          linked_unit?: string | null;
          manager_notified?: boolean | null;
          met_by_unit?: string | null;
          minor?: boolean | null;
          offsite_transport_agency?: string | null;
          offsite_transport_destination?: string | null;
          patient_age?: string | null;
          patient_care_team?: string[];
          patient_category?: string | null;
          patient_deceased?: boolean | null;
          patient_dob?: string | null;
          patient_first_name?: string | null;
          patient_last_name?: string | null;
          patient_record?: string | null;
          patient_sex?: string | null;
          patient_type?: string | null;
          pending_transport?: boolean | null;
          pending_transport_at?: string | null;
          raw_bubble_data?: Json | null;
          reference_event?: string | null;
          search_name?: string | null;
          seat_label?: string | null;
          slug?: string | null;
          staff_department?: string | null;
          transfer_notes?: string | null;
          transfer_reason?: string | null;
          transfer_requested?: boolean | null;
          transfer_requested_at?: string | null;
          transport_level?: string | null;
          transport_unit_id?: string | null;
          treatment_facility?: string | null;
          treatment_notes?: string | null;
          triage_level?: string | null;
          triage_tag?: string | null;
          unknown_descriptor?: string | null;
          unknown_photo_url?: string | null;
          unknown_pseudonym?: string | null;
          wristband_id?: string | null;
          zone_id?: string | null;
        };
        Update: {
          alcohol_involved?: boolean | null;
          allergies?: string | null;
          arrival_method?: string | null;
          arrival_staff_detail?: string | null;
          bubble_id?: string | null;
          changed_at?: string | null;
          chart_completed_at?: string | null;
          chart_completed_by?: string | null;
          chart_review_revision_requested?: boolean | null;
          chart_status?: string | null;
          chief_complaint?: string | null;
          consult_requested?: boolean | null;
          created_at?: string;
          created_by?: string | null;
          decisional_capacity_bool?: boolean | null;
          deletion_approved_at?: string | null;
          deletion_approved_by?: string | null;
          deletion_decided_by?: string | null;
          deletion_requested_at?: string | null;
          deletion_requested_by?: string | null;
          deletion_status?: string | null;
          destination_hospital?: string | null;
          discharge_time?: string | null;
          disposition?: string | null;
          disposition_at?: string | null;
          disposition_capacity_ack?: boolean | null;
          disposition_care_suggested?: string | null;
          disposition_last_seen_status?: string | null;
          disposition_narrative?: string | null;
          disposition_parties_notified?: string[] | null;
          disposition_refusal_reason?: string | null;
          disposition_set_by?: string | null;
          drug_names?: string[] | null;
          drug_reported_by?: string | null;
          drugs_on_board?: boolean | null;
          fast_track_interventions?: string[] | null;
          field_report?: string | null;
          general_impression?: string | null;
          id?: string;
          identifying_marks?: string | null;
          incident_record?: string | null;
          incident_type?: string | null;
          intake_notes?: string | null;
          intake_provider?: string | null;
          intake_time?: string | null;
          is_alert?: boolean | null;
          is_deleted?: boolean | null;
          is_fast_track?: boolean | null;
          linked_incident?: string | null;
          linked_unit?: string | null;
          manager_notified?: boolean | null;
          met_by_unit?: string | null;
          minor?: boolean | null;
          offsite_transport_agency?: string | null;
          offsite_transport_destination?: string | null;
          patient_age?: string | null;
          patient_care_team?: string[];
          patient_category?: string | null;
          patient_deceased?: boolean | null;
          patient_dob?: string | null;
          patient_first_name?: string | null;
          patient_last_name?: string | null;
          patient_record?: string | null;
          patient_sex?: string | null;
          patient_type?: string | null;
          pending_transport?: boolean | null;
          pending_transport_at?: string | null;
          raw_bubble_data?: Json | null;
          reference_event?: string | null;
          search_name?: string | null;
          seat_label?: string | null;
          slug?: string | null;
          staff_department?: string | null;
          transfer_notes?: string | null;
          transfer_reason?: string | null;
          transfer_requested?: boolean | null;
          transfer_requested_at?: string | null;
          transport_level?: string | null;
          transport_unit_id?: string | null;
          treatment_facility?: string | null;
          treatment_notes?: string | null;
          triage_level?: string | null;
          triage_tag?: string | null;
          unknown_descriptor?: string | null;
          unknown_photo_url?: string | null;
          unknown_pseudonym?: string | null;
          wristband_id?: string | null;
          zone_id?: string | null;
        };
        Relationships: [];
      };
      chat_users: {
        Row: {
          auth_user_id: string | null;
          avatar_url: string | null;
          bubble_user_id: string | null;
          created_at: string;
          disabled: boolean;
          display_name: string | null;
          email: string | null;
          first_name: string | null;
          full_name: string | null;
          home_state_id: string | null;
          id: string;
          last_name: string | null;
          last_seen_at: string | null;
          phone_e164: string | null;
          primary_role: string | null;
          role: string | null;
          sms_enabled: boolean | null;
          updated_at: string;
          user_level: number | null;
          venue_favorites: Json | null;
        };
        Insert: {
          avatar_url?: string | null;
          bubble_user_id?: string | null;
          created_at?: string;
          disabled?: boolean;
          display_name?: string | null;
          email?: string | null;
          first_name?: string | null;
          full_name?: string | null;
          home_state_id?: string | null;
          id: string;
          last_name?: string | null;
          last_seen_at?: string | null;
          phone_e164?: string | null;
          primary_role?: string | null;
          role?: string | null;
          sms_enabled?: boolean | null;
          updated_at?: string;
          user_level?: number | null;
          venue_favorites?: Json | null;
        };
        Update: {
          avatar_url?: string | null;
          bubble_user_id?: string | null;
          created_at?: string;
          disabled?: boolean;
          display_name?: string | null;
          email?: string | null;
          first_name?: string | null;
          full_name?: string | null;
          home_state_id?: string | null;
          id?: string;
          last_name?: string | null;
          last_seen_at?: string | null;
          phone_e164?: string | null;
          primary_role?: string | null;
          role?: string | null;
          sms_enabled?: boolean | null;
          updated_at?: string;
          user_level?: number | null;
          venue_favorites?: Json | null;
        };
        Relationships: [];
      };
      chief_complaints: {
        Row: {
          category: string;
          id: string;
          is_active: boolean;
          label: string;
          patient_type: string;
          sort_order: number;
        };
        Insert: {
          category: string;
          id?: string;
          is_active?: boolean;
          label: string;
          patient_type: string;
          sort_order?: number;
        };
        Update: {
          category?: string;
          id?: string;
          is_active?: boolean;
          label?: string;
          patient_type?: string;
          sort_order?: number;
        };
        Relationships: [];
      };
      client_events: {
        Row: {
          auth_user_id: string | null;
          client: string;
          correlation_keys: Json;
          entity_id: string | null;
          entity_type: string | null;
          event: string;
          id: string;
          occurred_at: string;
          received_at: string;
          route_name: string | null;
          route_pattern: string | null;
          trace_id: string;
        };
        Insert: {
          auth_user_id?: string | null;
          client: string;
          correlation_keys?: Json;
          entity_id?: string | null;
          entity_type?: string | null;
          event: string;
          id?: string;
          occurred_at: string;
          received_at?: string;
          route_name?: string | null;
          route_pattern?: string | null;
          trace_id: string;
        };
        Update: {
          auth_user_id?: string | null;
          client?: string;
          correlation_keys?: Json;
          entity_id?: string | null;
          entity_type?: string | null;
          event?: string;
          id?: string;
          occurred_at?: string;
          received_at?: string;
          route_name?: string | null;
          route_pattern?: string | null;
          trace_id?: string;
        };
        Relationships: [];
      };
      client_installs: {
        Row: {
          app_version: string | null;
          device_brand: string | null;
          device_model: string | null;
          install_id: string;
          is_embedded_launch: boolean | null;
          native_build_version: string | null;
          os_name: string | null;
          os_version: string | null;
          platform: string | null;
          reported_at: string;
          runtime_version: string | null;
          update_channel: string | null;
          update_created_at: string | null;
          update_id: string | null;
          user_id: string;
        };
        Insert: {
          app_version?: string | null;
          device_brand?: string | null;
          device_model?: string | null;
          install_id: string;
          is_embedded_launch?: boolean | null;
          native_build_version?: string | null;
          os_name?: string | null;
          os_version?: string | null;
          platform?: string | null;
          reported_at?: string;
          runtime_version?: string | null;
          update_channel?: string | null;
          update_created_at?: string | null;
          update_id?: string | null;
          user_id: string;
        };
        Update: {
          app_version?: string | null;
          device_brand?: string | null;
          device_model?: string | null;
          install_id?: string;
          is_embedded_launch?: boolean | null;
          native_build_version?: string | null;
          os_name?: string | null;
          os_version?: string | null;
          platform?: string | null;
          reported_at?: string;
          runtime_version?: string | null;
          update_channel?: string | null;
          update_created_at?: string | null;
          update_id?: string | null;
          user_id?: string;
        };
        Relationships: [];
      };
      client_usage: {
        Row: {
          app_version: string | null;
          functions_bytes: number;
          gps_sessions: Json;
          id: number;
          other_bytes: number;
          platform: string | null;
          reported_at: string;
          request_count: number;
          rest_bytes: number;
          storage_bytes: number;
          user_id: string;
        };
        Insert: {
          app_version?: string | null;
          functions_bytes: number;
          gps_sessions: Json;
          other_bytes: number;
          platform?: string | null;
          reported_at?: string;
          request_count: number;
          rest_bytes: number;
          storage_bytes: number;
          user_id: string;
        };
        Update: {
          app_version?: string | null;
          functions_bytes?: number;
          gps_sessions?: Json;
          other_bytes?: number;
          platform?: string | null;
          reported_at?: string;
          request_count?: number;
          rest_bytes?: number;
          storage_bytes?: number;
          user_id?: string;
        };
        Relationships: [];
      };
      communication_log_media: {
        Row: {
          byte_size: number | null;
          communication_log_id: string;
          content_type: string | null;
          created_at: string;
          file_name: string | null;
          height: number | null;
          id: string;
          public_url: string | null;
          source: string;
          storage_path: string | null;
          width: number | null;
        };
        Insert: {
          byte_size?: number | null;
          communication_log_id: string;
          content_type?: string | null;
          created_at?: string;
          file_name?: string | null;
          height?: number | null;
          id?: string;
          public_url?: string | null;
          source?: string;
          storage_path?: string | null;
          width?: number | null;
        };
        Update: {
          byte_size?: number | null;
          communication_log_id?: string;
          content_type?: string | null;
          created_at?: string;
          file_name?: string | null;
          height?: number | null;
          id?: string;
          public_url?: string | null;
          source?: string;
          storage_path?: string | null;
          width?: number | null;
        };
        Relationships: [
          {
            foreignKeyName: 'communication_log_media_communication_log_id_fkey';
            columns: ['communication_log_id'];
            isOneToOne: false;
            referencedRelation: 'communication_logs';
            referencedColumns: ['id'];
          },
        ];
      };
      communication_logs: {
        Row: {
          arrived_at: string;
          body: string | null;
          channel: string;
          channel_tag: string | null;
          created_at: string;
          direction: string;
          duration_seconds: number | null;
          from_number: string | null;
          id: string;
          idempotency_key: string | null;
          initiated_by: string | null;
          is_routine: boolean | null;
          left_team: string | null;
          metadata: Json | null;
          moved_at: string | null;
          pending_attempts: number;
          pending_routing: boolean;
          phone: string | null;
          recording_url: string | null;
          related_project_id: string | null;
          sender_type: string;
          status: string | null;
          to_number: string | null;
          twilio_sid: string | null;
        };
        Insert: {
          body?: string | null;
          channel?: string;
          channel_tag?: string | null;
          created_at?: string;
          direction: string;
          duration_seconds?: number | null;
          from_number?: string | null;
          id?: string;
          idempotency_key?: string | null;
          initiated_by?: string | null;
          left_team?: string | null;
          metadata?: Json | null;
          moved_at?: string | null;
          pending_attempts?: number;
          pending_routing?: boolean;
          recording_url?: string | null;
          related_project_id?: string | null;
          sender_type?: string;
          status?: string | null;
          to_number?: string | null;
          twilio_sid?: string | null;
        };
        Update: {
          body?: string | null;
          channel?: string;
          channel_tag?: string | null;
          created_at?: string;
          direction?: string;
          duration_seconds?: number | null;
          from_number?: string | null;
          id?: string;
          idempotency_key?: string | null;
          initiated_by?: string | null;
          left_team?: string | null;
          metadata?: Json | null;
          moved_at?: string | null;
          pending_attempts?: number;
          pending_routing?: boolean;
          recording_url?: string | null;
          related_project_id?: string | null;
          sender_type?: string;
          status?: string | null;
          to_number?: string | null;
          twilio_sid?: string | null;
        };
        Relationships: [
          {
            foreignKeyName: 'communication_logs_left_team_fkey';
            columns: ['left_team'];
            isOneToOne: false;
            referencedRelation: 'admin_groups';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'communication_logs_related_project_id_fkey';
            columns: ['related_project_id'];
            isOneToOne: false;
            referencedRelation: 'projects';
            referencedColumns: ['id'];
          },
        ];
      };
      crew_turnout_logs: {
        Row: {
          action: string;
          actor_id: string;
          actor_name: string | null;
          changes: Json | null;
          details: string | null;
          event_id: string;
          id: string;
          logged_at: string;
          provider_id: string;
          request_id: string;
          turnout_id: string;
          witness_id: string | null;
          witness_name: string | null;
          witness_signature: string | null;
        };
        Insert: {
          action: string;
          actor_id: string;
          actor_name?: string | null;
          changes?: Json | null;
          details?: string | null;
          event_id: string;
          id?: string;
          logged_at?: string;
          provider_id: string;
          request_id: string;
          turnout_id: string;
          witness_id?: string | null;
          witness_name?: string | null;
          witness_signature?: string | null;
        };
        Update: {
          action?: string;
          actor_id?: string;
          actor_name?: string | null;
          changes?: Json | null;
          details?: string | null;
          event_id?: string;
          id?: string;
          logged_at?: string;
          provider_id?: string;
          request_id?: string;
          turnout_id?: string;
          witness_id?: string | null;
          witness_name?: string | null;
          witness_signature?: string | null;
        };
        Relationships: [
          {
            foreignKeyName: 'crew_turnout_logs_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['bubble_id'];
          },
          {
            foreignKeyName: 'crew_turnout_logs_turnout_id_fkey';
            columns: ['turnout_id'];
            isOneToOne: false;
            referencedRelation: 'crew_turnouts';
            referencedColumns: ['id'];
          },
        ];
      };
      crew_turnouts: {
        Row: {
          aed: boolean;
          care_level: string | null;
          event_id: string;
          id: string;
          issued_at: string;
          issued_by: string;
          issued_by_name: string | null;
          medical_bag: boolean;
          narcotics_kit: boolean;
          narcotics_return_witness_id: string | null;
          narcotics_return_witness_name: string | null;
          narcotics_return_witness_signature: string | null;
          narcotics_sign_in: string | null;
          narcotics_sign_out: string | null;
          narcotics_witness_id: string | null;
          narcotics_witness_name: string | null;
          narcotics_witness_signature: string | null;
          provider_id: string;
          provider_name: string | null;
          radio_attachment: string | null;
          radio_number: string | null;
          returned_at: string | null;
          returned_by: string | null;
          returned_by_name: string | null;
          status: string;
          transport_capability: string | null;
          unit_bubble_id: string | null;
          unit_id_searchable: string | null;
          updated_at: string;
          vehicle_id: string | null;
          wheelchair: boolean;
        };
        Insert: {
          aed?: boolean;
          care_level?: string | null;
          event_id: string;
          id?: string;
          issued_at?: string;
          issued_by: string;
          issued_by_name?: string | null;
          medical_bag?: boolean;
          narcotics_kit?: boolean;
          narcotics_return_witness_id?: string | null;
          narcotics_return_witness_name?: string | null;
          narcotics_return_witness_signature?: string | null;
          narcotics_sign_in?: string | null;
          narcotics_sign_out?: string | null;
          narcotics_witness_id?: string | null;
          narcotics_witness_name?: string | null;
          narcotics_witness_signature?: string | null;
          provider_id: string;
          provider_name?: string | null;
          radio_attachment?: string | null;
          radio_number?: string | null;
          returned_at?: string | null;
          returned_by?: string | null;
          returned_by_name?: string | null;
          status?: string;
          transport_capability?: string | null;
          unit_bubble_id?: string | null;
          unit_id_searchable?: string | null;
          updated_at?: string;
          vehicle_id?: string | null;
          wheelchair?: boolean;
        };
        Update: {
          aed?: boolean;
          care_level?: string | null;
          event_id?: string;
          id?: string;
          issued_at?: string;
          issued_by?: string;
          issued_by_name?: string | null;
          medical_bag?: boolean;
          narcotics_kit?: boolean;
          narcotics_return_witness_id?: string | null;
          narcotics_return_witness_name?: string | null;
          narcotics_return_witness_signature?: string | null;
          narcotics_sign_in?: string | null;
          narcotics_sign_out?: string | null;
          narcotics_witness_id?: string | null;
          narcotics_witness_name?: string | null;
          narcotics_witness_signature?: string | null;
          provider_id?: string;
          provider_name?: string | null;
          radio_attachment?: string | null;
          radio_number?: string | null;
          returned_at?: string | null;
          returned_by?: string | null;
          returned_by_name?: string | null;
          status?: string;
          transport_capability?: string | null;
          unit_bubble_id?: string | null;
          unit_id_searchable?: string | null;
          updated_at?: string;
          vehicle_id?: string | null;
          wheelchair?: boolean;
        };
        Relationships: [
          {
            foreignKeyName: 'crew_turnouts_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['bubble_id'];
          },
        ];
      };
      device_tokens: {
        Row: {
          bubble_user_id: string | null;
          created_at: string;
          expo_push_token: string;
          platform: string;
          user_id: string;
        };
        Insert: {
          bubble_user_id?: string | null;
          created_at?: string;
          expo_push_token: string;
          platform: string;
          user_id: string;
        };
        Update: {
          bubble_user_id?: string | null;
          created_at?: string;
          expo_push_token?: string;
          platform?: string;
          user_id?: string;
        };
        Relationships: [];
      };
      event_chat_config: {
        Row: {
          auto_sync_enabled: boolean;
          chat_mode: string;
          created_at: string;
          event_id: string;
          thread_id: string;
        };
        Insert: {
          auto_sync_enabled?: boolean;
          chat_mode: string;
          created_at?: string;
          event_id: string;
          thread_id: string;
        };
        Update: {
          auto_sync_enabled?: boolean;
          chat_mode?: string;
          created_at?: string;
          event_id?: string;
          thread_id?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'event_chat_config_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'event_chat_config_thread_id_fkey';
            columns: ['thread_id'];
            isOneToOne: true;
            referencedRelation: 'threads';
            referencedColumns: ['id'];
          },
        ];
      };
      event_progress_report_schedules: {
        Row: {
          enabled: boolean;
          event_id: string;
          id: string;
          label: string | null;
          last_run_at: string | null;
          next_run_at: string | null;
          period_end_at: string;
          period_start_at: string;
        };
        Insert: {
          enabled?: boolean;
          event_id: string;
          id?: string;
          label?: string | null;
          last_run_at?: string | null;
          next_run_at?: string | null;
          period_end_at: string;
          period_start_at: string;
        };
        Update: {
          enabled?: boolean;
          event_id?: string;
          id?: string;
          label?: string | null;
          last_run_at?: string | null;
          next_run_at?: string | null;
          period_end_at?: string;
          period_start_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'event_progress_report_schedules_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
        ];
      };
      event_settings_events: {
        Row: {
          actor_auth_user_id: string | null;
          client_event_time: string | null;
          event_bubble_id: string;
          field: string;
          id: string;
          new_value: Json | null;
          old_value: Json | null;
          server_event_time: string;
        };
        Insert: {
          actor_auth_user_id?: string | null;
          client_event_time?: string | null;
          event_bubble_id: string;
          field: string;
          id?: string;
          new_value?: Json | null;
          old_value?: Json | null;
          server_event_time?: string;
        };
        Update: {
          actor_auth_user_id?: string | null;
          client_event_time?: string | null;
          event_bubble_id?: string;
          field?: string;
          id?: string;
          new_value?: Json | null;
          old_value?: Json | null;
          server_event_time?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'event_settings_events_event_bubble_id_fkey';
            columns: ['event_bubble_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['bubble_id'];
          },
        ];
      };
      events: {
        Row: {
          auto_publish_on_assign: boolean | null;
          bubble_id: string;
          confirmation_window_hours: number | null;
          created_by: string | null;
          created_date: string | null;
          division_visibility: string[] | null;
          end_date: string | null;
          end_time: string | null;
          event_name: string | null;
          event_notes: string | null;
          hourly_count_sms_end_hour: number | null;
          hourly_count_sms_interval_hours: number | null;
          hourly_count_sms_recipients: string[] | null;
          hourly_count_sms_start_hour: number | null;
          id: string;
          modified_date: string | null;
          needs_aed: boolean | null;
          needs_ambulance: boolean | null;
          needs_epi: boolean | null;
          needs_wheelchair: boolean | null;
          notes: string | null;
          ops_poc: string | null;
          progress_report_recipients: Json | null;
          project_id: string | null;
          project_label: string | null;
          qa_locked: boolean | null;
          start_date: string | null;
          start_time: string | null;
          state: string | null;
          status: string | null;
          sync_source: string | null;
          time_zone: string | null;
          use_cad: boolean | null;
          use_fast_track: boolean | null;
          use_hourly_count_sms: boolean | null;
          use_progress_reports: boolean | null;
          use_qr_bands: boolean | null;
          use_web_requests: boolean | null;
          use_wrap_up: boolean | null;
          venue: string | null;
          wrap_up_offset_minutes: number | null;
        };
        Insert: {
          auto_publish_on_assign?: boolean | null;
          bubble_id: string;
          confirmation_window_hours?: number | null;
          created_by?: string | null;
          created_date?: string | null;
          division_visibility?: string[] | null;
          end_date?: string | null;
          end_time?: string | null;
          event_name?: string | null;
          event_notes?: string | null;
          hourly_count_sms_end_hour?: number | null;
          hourly_count_sms_interval_hours?: number | null;
          hourly_count_sms_recipients?: string[] | null;
          hourly_count_sms_start_hour?: number | null;
          id?: string;
          modified_date?: string | null;
          needs_aed?: boolean | null;
          needs_ambulance?: boolean | null;
          needs_epi?: boolean | null;
          needs_wheelchair?: boolean | null;
          notes?: string | null;
          ops_poc?: string | null;
          progress_report_recipients?: Json | null;
          project_id?: string | null;
          project_label?: string | null;
          qa_locked?: boolean | null;
          start_date?: string | null;
          start_time?: string | null;
          state?: string | null;
          status?: string | null;
          sync_source?: string | null;
          time_zone?: string | null;
          use_cad?: boolean | null;
          use_fast_track?: boolean | null;
          use_hourly_count_sms?: boolean | null;
          use_progress_reports?: boolean | null;
          use_qr_bands?: boolean | null;
          use_web_requests?: boolean | null;
          use_wrap_up?: boolean | null;
          venue?: string | null;
          wrap_up_offset_minutes?: number | null;
        };
        Update: {
          auto_publish_on_assign?: boolean | null;
          bubble_id?: string;
          confirmation_window_hours?: number | null;
          created_by?: string | null;
          created_date?: string | null;
          division_visibility?: string[] | null;
          end_date?: string | null;
          end_time?: string | null;
          event_name?: string | null;
          event_notes?: string | null;
          hourly_count_sms_end_hour?: number | null;
          hourly_count_sms_interval_hours?: number | null;
          hourly_count_sms_recipients?: string[] | null;
          hourly_count_sms_start_hour?: number | null;
          id?: string;
          modified_date?: string | null;
          needs_aed?: boolean | null;
          needs_ambulance?: boolean | null;
          needs_epi?: boolean | null;
          needs_wheelchair?: boolean | null;
          notes?: string | null;
          ops_poc?: string | null;
          progress_report_recipients?: Json | null;
          project_id?: string | null;
          project_label?: string | null;
          qa_locked?: boolean | null;
          start_date?: string | null;
          start_time?: string | null;
          state?: string | null;
          status?: string | null;
          sync_source?: string | null;
          time_zone?: string | null;
          use_cad?: boolean | null;
          use_fast_track?: boolean | null;
          use_hourly_count_sms?: boolean | null;
          use_progress_reports?: boolean | null;
          use_qr_bands?: boolean | null;
          use_web_requests?: boolean | null;
          use_wrap_up?: boolean | null;
          venue?: string | null;
          wrap_up_offset_minutes?: number | null;
        };
        Relationships: [
          {
            foreignKeyName: 'events_project_id_fkey';
            columns: ['project_id'];
            isOneToOne: false;
            referencedRelation: 'projects';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'events_venue_fkey';
            columns: ['venue'];
            isOneToOne: false;
            referencedRelation: 'venues';
            referencedColumns: ['bubble_id'];
          },
        ];
      };
      fast_track_interventions: {
        Row: { id: string; is_active: boolean; label: string; sort_order: number };
        Insert: { id?: string; is_active?: boolean; label: string; sort_order?: number };
        Update: { id?: string; is_active?: boolean; label?: string; sort_order?: number };
        Relationships: [];
      };
      feed_comments: {
        Row: {
          author_id: string;
          created_at: string;
          id: string;
          is_deleted: boolean;
          post_id: string;
          text: string;
        };
        Insert: {
          author_id: string;
          created_at?: string;
          id?: string;
          is_deleted?: boolean;
          post_id: string;
          text: string;
        };
        Update: {
          author_id?: string;
          created_at?: string;
          id?: string;
          is_deleted?: boolean;
          post_id?: string;
          text?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'feed_comments_author_id_fkey';
            columns: ['author_id'];
            isOneToOne: false;
            referencedRelation: 'chat_users';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'feed_comments_post_id_fkey';
            columns: ['post_id'];
            isOneToOne: false;
            referencedRelation: 'feed_posts';
            referencedColumns: ['id'];
          },
        ];
      };
      feed_likes: {
        Row: { post_id: string; user_id: string };
        Insert: { post_id: string; user_id: string };
        Update: { post_id?: string; user_id?: string };
        Relationships: [
          {
            foreignKeyName: 'feed_likes_post_id_fkey';
            columns: ['post_id'];
            isOneToOne: false;
            referencedRelation: 'feed_posts';
            referencedColumns: ['id'];
          },
        ];
      };
      feed_posts: {
        Row: {
          author_id: string;
          caption: string | null;
          created_at: string;
          event_id: string | null;
          id: string;
          image_path: string | null;
          image_url: string;
          location_lat: number | null;
          location_lng: number | null;
          location_name: string | null;
          rejection_reason: string | null;
          reviewed_at: string | null;
          reviewed_by: string | null;
          revision: number;
          status: string;
          visibility: string;
        };
        Insert: {
          author_id: string;
          caption?: string | null;
          created_at?: string;
          event_id?: string | null;
          id?: string;
          image_url: string;
          location_lat?: number | null;
          location_lng?: number | null;
          location_name?: string | null;
          rejection_reason?: string | null;
          reviewed_at?: string | null;
          reviewed_by?: string | null;
          revision?: number;
          status?: string;
          visibility?: string;
        };
        Update: {
          author_id?: string;
          caption?: string | null;
          created_at?: string;
          event_id?: string | null;
          id?: string;
          image_url?: string;
          location_lat?: number | null;
          location_lng?: number | null;
          location_name?: string | null;
          rejection_reason?: string | null;
          reviewed_at?: string | null;
          reviewed_by?: string | null;
          revision?: number;
          status?: string;
          visibility?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'feed_posts_author_id_fkey';
            columns: ['author_id'];
            isOneToOne: false;
            referencedRelation: 'chat_users';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'feed_posts_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['bubble_id'];
          },
        ];
      };
      feed_reports: {
        Row: {
          created_at: string;
          details: string | null;
          id: string;
          post_id: string;
          reason: string;
          reporter_id: string;
          status: string;
        };
        Insert: {
          created_at?: string;
          details?: string | null;
          id?: string;
          post_id: string;
          reason?: string;
          reporter_id: string;
          status?: string;
        };
        Update: {
          created_at?: string;
          details?: string | null;
          id?: string;
          post_id?: string;
          reason?: string;
          reporter_id?: string;
          status?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'feed_reports_post_id_fkey';
            columns: ['post_id'];
            isOneToOne: false;
            referencedRelation: 'feed_posts';
            referencedColumns: ['id'];
          },
        ];
      };
      feed_withdrawals: {
        Row: { post_id: string; withdrawn_at: string };
        Insert: { post_id: string; withdrawn_at?: string };
        Update: { post_id?: string; withdrawn_at?: string };
        Relationships: [
          {
            foreignKeyName: 'feed_withdrawals_post_id_fkey';
            columns: ['post_id'];
            isOneToOne: true;
            referencedRelation: 'feed_posts';
            referencedColumns: ['id'];
          },
        ];
      };
      fleet_bol_items: {
        Row: {
          bol_id: string;
          description: string;
          hazmat_note: string | null;
          id: string;
          is_hazmat: boolean;
          quantity: number;
          sort_order: number;
        };
        Insert: {
          bol_id: string;
          description: string;
          hazmat_note?: string | null;
          id?: string;
          is_hazmat?: boolean;
          quantity?: number;
          sort_order?: number;
        };
        Update: {
          bol_id?: string;
          description?: string;
          hazmat_note?: string | null;
          id?: string;
          is_hazmat?: boolean;
          quantity?: number;
          sort_order?: number;
        };
        Relationships: [
          {
            foreignKeyName: 'fleet_bol_items_bol_id_fkey';
            columns: ['bol_id'];
            isOneToOne: false;
            referencedRelation: 'fleet_bols';
            referencedColumns: ['id'];
          },
        ];
      };
      fleet_bol_locations: {
        Row: {
          address_line1: string | null;
          city: string | null;
          id: string;
          name: string | null;
          state: string | null;
          zip: string | null;
        };
        Insert: {
          address_line1?: string | null;
          city?: string | null;
          id?: string;
          name?: string | null;
          state?: string | null;
          zip?: string | null;
        };
        Update: {
          address_line1?: string | null;
          city?: string | null;
          id?: string;
          name?: string | null;
          state?: string | null;
          zip?: string | null;
        };
        Relationships: [];
      };
      fleet_bols: {
        Row: {
          bol_number: string;
          created_at: string;
          destination_freetext: string | null;
          destination_location_id: string | null;
          direction: string;
          id: string;
          origin_freetext: string | null;
          origin_location_id: string | null;
          pdf_storage_path: string | null;
          signature_data: string | null;
          signed_at: string | null;
          signed_by: string | null;
          status: string;
          trip_id: string | null;
          vehicle_id: string | null;
        };
        Insert: {
          bol_number: string;
          created_at?: string;
          destination_freetext?: string | null;
          destination_location_id?: string | null;
          direction?: string;
          id?: string;
          origin_freetext?: string | null;
          origin_location_id?: string | null;
          pdf_storage_path?: string | null;
          signature_data?: string | null;
          signed_at?: string | null;
          signed_by?: string | null;
          status?: string;
          trip_id?: string | null;
          vehicle_id?: string | null;
        };
        Update: {
          bol_number?: string;
          created_at?: string;
          destination_freetext?: string | null;
          destination_location_id?: string | null;
          direction?: string;
          id?: string;
          origin_freetext?: string | null;
          origin_location_id?: string | null;
          pdf_storage_path?: string | null;
          signature_data?: string | null;
          signed_at?: string | null;
          signed_by?: string | null;
          status?: string;
          trip_id?: string | null;
          vehicle_id?: string | null;
        };
        Relationships: [
          {
            foreignKeyName: 'fleet_bols_destination_location_id_fkey';
            columns: ['destination_location_id'];
            isOneToOne: false;
            referencedRelation: 'fleet_bol_locations';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'fleet_bols_origin_location_id_fkey';
            columns: ['origin_location_id'];
            isOneToOne: false;
            referencedRelation: 'fleet_bol_locations';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'fleet_bols_trip_id_fkey';
            columns: ['trip_id'];
            isOneToOne: false;
            referencedRelation: 'fleet_trips';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'fleet_bols_vehicle_id_fkey';
            columns: ['vehicle_id'];
            isOneToOne: false;
            referencedRelation: 'fleet_vehicles';
            referencedColumns: ['id'];
          },
        ];
      };
      fleet_trips: {
        Row: {
          created_at: string;
          driver_user_id: string | null;
          event_name: string | null;
          id: string;
          trip_code: string;
        };
        Insert: {
          created_at?: string;
          driver_user_id?: string | null;
          event_name?: string | null;
          id?: string;
          trip_code: string;
        };
        Update: {
          created_at?: string;
          driver_user_id?: string | null;
          event_name?: string | null;
          id?: string;
          trip_code?: string;
        };
        Relationships: [];
      };
      fleet_vehicles: {
        Row: { created_at: string; id: string; is_active: boolean; name: string; plate: string | null };
        Insert: {
          created_at?: string;
          id?: string;
          is_active?: boolean;
          name: string;
          plate?: string | null;
        };
        Update: {
          created_at?: string;
          id?: string;
          is_active?: boolean;
          name?: string;
          plate?: string | null;
        };
        Relationships: [];
      };
      guardian_authorizations: {
        Row: {
          authorize_transport: boolean | null;
          authorize_treatment: boolean | null;
          chart_id: string;
          completed_at: string | null;
          completion_method: string | null;
          completion_recorded_by: string | null;
          created_at: string;
          custody_contact: string | null;
          guardian_name: string | null;
          guardian_phone: string | null;
          guardian_relationship: string | null;
          id: string;
          id_attachment_url: string | null;
          signature_data: string | null;
          sms_link_token: string | null;
          sms_sent_at: string | null;
          status: string | null;
          token_expires_at: string | null;
          waiver_reason: string | null;
        };
        Insert: {
          authorize_transport?: boolean | null;
          authorize_treatment?: boolean | null;
          chart_id: string;
          completed_at?: string | null;
          completion_method?: string | null;
          completion_recorded_by?: string | null;
          created_at?: string;
          custody_contact?: string | null;
          guardian_name?: string | null;
          guardian_phone?: string | null;
          guardian_relationship?: string | null;
          id?: string;
          id_attachment_url?: string | null;
          signature_data?: string | null;
          sms_link_token?: string | null;
          sms_sent_at?: string | null;
          status?: string | null;
          token_expires_at?: string | null;
          waiver_reason?: string | null;
        };
        Update: {
          authorize_transport?: boolean | null;
          authorize_treatment?: boolean | null;
          chart_id?: string;
          completed_at?: string | null;
          completion_method?: string | null;
          completion_recorded_by?: string | null;
          created_at?: string;
          custody_contact?: string | null;
          guardian_name?: string | null;
          guardian_phone?: string | null;
          guardian_relationship?: string | null;
          id?: string;
          id_attachment_url?: string | null;
          signature_data?: string | null;
          sms_link_token?: string | null;
          sms_sent_at?: string | null;
          status?: string | null;
          token_expires_at?: string | null;
          waiver_reason?: string | null;
        };
        Relationships: [
          {
            foreignKeyName: 'guardian_authorizations_chart_id_fkey';
            columns: ['chart_id'];
            isOneToOne: false;
            referencedRelation: 'charts';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'guardian_authorizations_completion_recorded_by_fkey';
            columns: ['completion_recorded_by'];
            isOneToOne: false;
            referencedRelation: 'users';
            referencedColumns: ['id'];
          },
        ];
      };
      hviv_appointments: {
        Row: {
          assigned_provider: string | null;
          bubble_id: string | null;
          concierge_room: string | null;
          created_at: string;
          customer: string | null;
          date: string | null;
          earlier_providers: string[];
          gratuity: number | null;
          id: string;
          location_name: string | null;
          notes: string | null;
          payment_amount: number | null;
          payment_status: string | null;
          staff_booking: boolean | null;
          status: string | null;
          time: number | null;
          type: string | null;
        };
        Insert: {
          assigned_provider?: string | null;
          bubble_id?: string | null;
          concierge_room?: string | null;
          created_at?: string;
          customer?: string | null;
          date?: string | null;
          earlier_providers?: string[];
          gratuity?: number | null;
          id?: string;
          location_name?: string | null;
          notes?: string | null;
          payment_amount?: number | null;
          payment_status?: string | null;
          staff_booking?: boolean | null;
          status?: string | null;
          time?: number | null;
          type?: string | null;
        };
        Update: {
          assigned_provider?: string | null;
          bubble_id?: string | null;
          concierge_room?: string | null;
          created_at?: string;
          customer?: string | null;
          date?: string | null;
          earlier_providers?: string[];
          gratuity?: number | null;
          id?: string;
          location_name?: string | null;
          notes?: string | null;
          payment_amount?: number | null;
          payment_status?: string | null;
          staff_booking?: boolean | null;
          status?: string | null;
          time?: number | null;
          type?: string | null;
        };
        Relationships: [
          {
            foreignKeyName: 'hviv_appointments_assigned_provider_fkey';
            columns: ['assigned_provider'];
            isOneToOne: false;
            referencedRelation: 'users';
            referencedColumns: ['bubble_user_id'];
          },
          {
            foreignKeyName: 'hviv_appointments_customer_fkey';
            columns: ['customer'];
            isOneToOne: false;
            referencedRelation: 'hviv_customers';
            referencedColumns: ['bubble_id'];
          },
        ];
      };
      hviv_customers: {
        Row: {
          bubble_id: string;
          email: string | null;
          first_name: string | null;
          full_name: string | null;
          id: string;
          last_name: string | null;
          phone: string | null;
          waiver_signed: boolean | null;
        };
        Insert: {
          bubble_id: string;
          email?: string | null;
          first_name?: string | null;
          full_name?: string | null;
          id?: string;
          last_name?: string | null;
          phone?: string | null;
          waiver_signed?: boolean | null;
        };
        Update: {
          bubble_id?: string;
          email?: string | null;
          first_name?: string | null;
          full_name?: string | null;
          id?: string;
          last_name?: string | null;
          phone?: string | null;
          waiver_signed?: boolean | null;
        };
        Relationships: [];
      };
      hviv_line_items: {
        Row: {
          appointment: string;
          end_time: string | null;
          id: string;
          item_name: string | null;
          line_total: number | null;
          qty: number | null;
          start_time: string | null;
          status: string | null;
        };
        Insert: {
          appointment: string;
          end_time?: string | null;
          id?: string;
          item_name?: string | null;
          line_total?: number | null;
          qty?: number | null;
          start_time?: string | null;
          status?: string | null;
        };
        Update: {
          appointment?: string;
          end_time?: string | null;
          id?: string;
          item_name?: string | null;
          line_total?: number | null;
          qty?: number | null;
          start_time?: string | null;
          status?: string | null;
        };
        Relationships: [
          {
            foreignKeyName: 'hviv_line_items_appointment_fkey';
            columns: ['appointment'];
            isOneToOne: false;
            referencedRelation: 'hviv_appointments';
            referencedColumns: ['bubble_id'];
          },
        ];
      };
      hviv_withdrawals: {
        Row: { appointment_id: string; withdrawn_at: string };
        Insert: { appointment_id: string; withdrawn_at?: string };
        Update: { appointment_id?: string; withdrawn_at?: string };
        Relationships: [
          {
            foreignKeyName: 'hviv_withdrawals_appointment_id_fkey';
            columns: ['appointment_id'];
            isOneToOne: true;
            referencedRelation: 'hviv_appointments';
            referencedColumns: ['id'];
          },
        ];
      };
      incident_locations: {
        Row: {
          bubble_id: string;
          created_date: string;
          description: string | null;
          event: string | null;
          fill_color: string | null;
          id: string;
          lat: number | null;
          linked_medical_facility: string | null;
          lng: number | null;
          location_subtype: string | null;
          location_type: string | null;
          modified_date: string;
          name: string | null;
          stroke_color: string | null;
          sync_source: string | null;
          zone_grid: string | null;
        };
        Insert: {
          bubble_id?: string;
          created_date?: string;
          description?: string | null;
          event?: string | null;
          fill_color?: string | null;
          id?: string;
          lat?: number | null;
          linked_medical_facility?: string | null;
          lng?: number | null;
          location_subtype?: string | null;
          location_type?: string | null;
          modified_date?: string;
          name?: string | null;
          stroke_color?: string | null;
          sync_source?: string | null;
          zone_grid?: string | null;
        };
        Update: {
          bubble_id?: string;
          created_date?: string;
          description?: string | null;
          event?: string | null;
          fill_color?: string | null;
          id?: string;
          lat?: number | null;
          linked_medical_facility?: string | null;
          lng?: number | null;
          location_subtype?: string | null;
          location_type?: string | null;
          modified_date?: string;
          name?: string | null;
          stroke_color?: string | null;
          sync_source?: string | null;
          zone_grid?: string | null;
        };
        Relationships: [
          {
            foreignKeyName: 'incident_locations_event_fkey';
            columns: ['event'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['bubble_id'];
          },
          {
            foreignKeyName: 'incident_locations_linked_medical_facility_fkey';
            columns: ['linked_medical_facility'];
            isOneToOne: false;
            referencedRelation: 'medical_facilities';
            referencedColumns: ['bubble_id'];
          },
        ];
      };
      incoming_calls: {
        Row: { caller_name: string | null; created_at: string; from_number: string | null; id: string };
        Insert: {
          caller_name?: string | null;
          created_at?: string;
          from_number?: string | null;
          id?: string;
        };
        Update: {
          caller_name?: string | null;
          created_at?: string;
          from_number?: string | null;
          id?: string;
        };
        Relationships: [];
      };
      interview_availability_requests: {
        Row: {
          candidate_id: string;
          closed_as: string | null;
          created_at: string;
          expires_at: string;
          id: string;
          responded_at: string | null;
          token_hash: string;
        };
        Insert: {
          candidate_id: string;
          closed_as?: string | null;
          created_at?: string;
          expires_at: string;
          id?: string;
          responded_at?: string | null;
          token_hash: string;
        };
        Update: {
          candidate_id?: string;
          closed_as?: string | null;
          created_at?: string;
          expires_at?: string;
          id?: string;
          responded_at?: string | null;
          token_hash?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'interview_availability_requests_candidate_id_fkey';
            columns: ['candidate_id'];
            isOneToOne: false;
            referencedRelation: 'candidates';
            referencedColumns: ['id'];
          },
        ];
      };
      interview_request_slots: {
        Row: { request_id: string; slot_id: string };
        Insert: { request_id: string; slot_id: string };
        Update: { request_id?: string; slot_id?: string };
        Relationships: [
          {
            foreignKeyName: 'interview_request_slots_request_id_fkey';
            columns: ['request_id'];
            isOneToOne: false;
            referencedRelation: 'interview_availability_requests';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'interview_request_slots_slot_id_fkey';
            columns: ['slot_id'];
            isOneToOne: false;
            referencedRelation: 'interview_slots';
            referencedColumns: ['id'];
          },
        ];
      };
      interview_slots: {
        Row: {
          created_at: string;
          created_by: string | null;
          end_time: string;
          id: string;
          notes: string | null;
          start_time: string;
          status: string;
        };
        Insert: {
          created_at?: string;
          created_by?: string | null;
          end_time: string;
          id?: string;
          notes?: string | null;
          start_time: string;
          status?: string;
        };
        Update: {
          created_at?: string;
          created_by?: string | null;
          end_time?: string;
          id?: string;
          notes?: string | null;
          start_time?: string;
          status?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'interview_slots_created_by_fkey';
            columns: ['created_by'];
            isOneToOne: false;
            referencedRelation: 'users';
            referencedColumns: ['id'];
          },
        ];
      };
      interviews: {
        Row: {
          availability_request_id: string | null;
          candidate_id: string;
          created_at: string;
          google_meet_url: string | null;
          id: string;
          notes: string | null;
          outcome: string | null;
          recorded_by: string | null;
          slot_id: string | null;
          status: string;
          status_before: string | null;
          status_before_outcome: string | null;
        };
        Insert: {
          availability_request_id?: string | null;
          candidate_id: string;
          created_at?: string;
          google_meet_url?: string | null;
          id?: string;
          notes?: string | null;
          outcome?: string | null;
          recorded_by?: string | null;
          slot_id?: string | null;
          status?: string;
          status_before?: string | null;
          status_before_outcome?: string | null;
        };
        Update: {
          availability_request_id?: string | null;
          candidate_id?: string;
          created_at?: string;
          google_meet_url?: string | null;
          id?: string;
          notes?: string | null;
          outcome?: string | null;
          recorded_by?: string | null;
          slot_id?: string | null;
          status?: string;
          status_before?: string | null;
          status_before_outcome?: string | null;
        };
        Relationships: [
          {
            foreignKeyName: 'interviews_availability_request_id_fkey';
            columns: ['availability_request_id'];
            isOneToOne: false;
            referencedRelation: 'interview_availability_requests';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'interviews_candidate_id_fkey';
            columns: ['candidate_id'];
            isOneToOne: false;
            referencedRelation: 'candidates';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'interviews_recorded_by_fkey';
            columns: ['recorded_by'];
            isOneToOne: false;
            referencedRelation: 'users';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'interviews_slot_id_fkey';
            columns: ['slot_id'];
            isOneToOne: false;
            referencedRelation: 'interview_slots';
            referencedColumns: ['id'];
          },
        ];
      };
      medical_facilities: {
        Row: {
          bubble_id: string;
          created_by: string | null;
          created_date: string | null;
          event: string | null;
          facility_name: string | null;
          id: string;
          incident_location: string | null;
          level: string | null;
          modified_date: string | null;
          status: string | null;
        };
        Insert: {
          bubble_id: string;
          created_by?: string | null;
          created_date?: string | null;
          event?: string | null;
          facility_name?: string | null;
          id?: string;
          incident_location?: string | null;
          level?: string | null;
          modified_date?: string | null;
          status?: string | null;
        };
        Update: {
          bubble_id?: string;
          created_by?: string | null;
          created_date?: string | null;
          event?: string | null;
          facility_name?: string | null;
          id?: string;
          incident_location?: string | null;
          level?: string | null;
          modified_date?: string | null;
          status?: string | null;
        };
        Relationships: [
          {
            foreignKeyName: 'medical_facilities_event_fkey';
            columns: ['event'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['bubble_id'];
          },
        ];
      };
      medications: {
        Row: {
          common_dosages: string[] | null;
          dose_range: string | null;
          dose_unit: string | null;
          id: string;
          is_active: boolean;
          name: string;
          notes: string | null;
          routes: string[] | null;
          type: string;
        };
        Insert: {
          common_dosages?: string[] | null;
          dose_range?: string | null;
          dose_unit?: string | null;
          id?: string;
          is_active?: boolean;
          name: string;
          notes?: string | null;
          routes?: string[] | null;
          type: string;
        };
        Update: {
          common_dosages?: string[] | null;
          dose_range?: string | null;
          dose_unit?: string | null;
          id?: string;
          is_active?: boolean;
          name?: string;
          notes?: string | null;
          routes?: string[] | null;
          type?: string;
        };
        Relationships: [];
      };
      message_edits: {
        Row: {
          edited_at: string;
          editor_id: string | null;
          id: string;
          message_id: string;
          previous_text: string;
        };
        Insert: {
          edited_at?: string;
          editor_id?: string | null;
          id?: string;
          message_id: string;
          previous_text: string;
        };
        Update: {
          edited_at?: string;
          editor_id?: string | null;
          id?: string;
          message_id?: string;
          previous_text?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'message_edits_editor_id_fkey';
            columns: ['editor_id'];
            isOneToOne: false;
            referencedRelation: 'chat_users';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'message_edits_message_id_fkey';
            columns: ['message_id'];
            isOneToOne: false;
            referencedRelation: 'messages';
            referencedColumns: ['id'];
          },
        ];
      };
      message_reactions: {
        Row: { created_at: string; emoji: string; message_id: string; user_id: string };
        Insert: { created_at?: string; emoji: string; message_id: string; user_id: string };
        Update: { created_at?: string; emoji?: string; message_id?: string; user_id?: string };
        Relationships: [
          {
            foreignKeyName: 'message_reactions_message_id_fkey';
            columns: ['message_id'];
            isOneToOne: false;
            referencedRelation: 'messages';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'message_reactions_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'chat_users';
            referencedColumns: ['id'];
          },
        ];
      };
      message_reads: {
        Row: { message_id: string; read_at: string; user_id: string };
        Insert: { message_id: string; read_at?: string; user_id: string };
        Update: { message_id?: string; read_at?: string; user_id?: string };
        Relationships: [
          {
            foreignKeyName: 'message_reads_message_id_fkey';
            columns: ['message_id'];
            isOneToOne: false;
            referencedRelation: 'messages';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'message_reads_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'chat_users';
            referencedColumns: ['id'];
          },
        ];
      };
      messages: {
        Row: {
          created_at: string;
          deleted_at: string | null;
          edited_at: string | null;
          id: string;
          is_deleted: boolean;
          is_system: boolean;
          reply_to_id: string | null;
          sender_id: string | null;
          sender_name: string | null;
          text: string;
          thread_id: string;
          updated_at: string;
        };
        Insert: {
          created_at?: string;
          deleted_at?: string | null;
          edited_at?: string | null;
          id?: string;
          is_deleted?: boolean;
          is_system?: boolean;
          reply_to_id?: string | null;
          sender_id?: string | null;
          sender_name?: string | null;
          text?: string;
          thread_id: string;
          updated_at?: string;
        };
        Update: {
          created_at?: string;
          deleted_at?: string | null;
          edited_at?: string | null;
          id?: string;
          is_deleted?: boolean;
          is_system?: boolean;
          reply_to_id?: string | null;
          sender_id?: string | null;
          sender_name?: string | null;
          text?: string;
          thread_id?: string;
          updated_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'messages_reply_to_id_fkey';
            columns: ['reply_to_id'];
            isOneToOne: false;
            referencedRelation: 'messages';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'messages_sender_id_fkey';
            columns: ['sender_id'];
            isOneToOne: false;
            referencedRelation: 'chat_users';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'messages_thread_id_fkey';
            columns: ['thread_id'];
            isOneToOne: false;
            referencedRelation: 'threads';
            referencedColumns: ['id'];
          },
        ];
      };
      notice_changes: {
        Row: { accounts: string[]; category: string; changed_at: string; id: string };
        Insert: { accounts: string[]; category: string; changed_at?: string; id?: string };
        Update: { accounts?: string[]; category?: string; changed_at?: string; id?: string };
        Relationships: [];
      };
      offer_changes: {
        Row: { changed_at: string; has_open: boolean; id: string; shift_ids: string[] };
        Insert: { changed_at?: string; has_open: boolean; id?: string; shift_ids: string[] };
        Update: { changed_at?: string; has_open?: boolean; id?: string; shift_ids?: string[] };
        Relationships: [];
      };
      ops_task_history: {
        Row: {
          action: string;
          actor_id: string | null;
          created_at: string;
          id: string;
          new_value: Json | null;
          old_value: Json | null;
          task_id: string;
        };
        Insert: {
          action: string;
          actor_id?: string | null;
          created_at?: string;
          id?: string;
          new_value?: Json | null;
          old_value?: Json | null;
          task_id: string;
        };
        Update: {
          action?: string;
          actor_id?: string | null;
          created_at?: string;
          id?: string;
          new_value?: Json | null;
          old_value?: Json | null;
          task_id?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'ops_task_history_task_id_fkey';
            columns: ['task_id'];
            isOneToOne: false;
            referencedRelation: 'ops_tasks';
            referencedColumns: ['id'];
          },
        ];
      };
      ops_tasks: {
        Row: {
          assigned_to: string | null;
          assignee_name: string | null;
          claimed_at: string | null;
          completed_at: string | null;
          completed_by: string | null;
          created_at: string;
          created_by: string | null;
          deadline: string | null;
          details: Json;
          event_id: string;
          id: string;
          notes: string | null;
          priority: number;
          status: string;
          task_type: string;
          title: string;
        };
        Insert: {
          assigned_to?: string | null;
          assignee_name?: string | null;
          claimed_at?: string | null;
          completed_at?: string | null;
          completed_by?: string | null;
          created_at?: string;
          created_by?: string | null;
          deadline?: string | null;
          details?: Json;
          event_id: string;
          id?: string;
          notes?: string | null;
          priority?: number;
          status?: string;
          task_type: string;
          title: string;
        };
        Update: {
          assigned_to?: string | null;
          assignee_name?: string | null;
          claimed_at?: string | null;
          completed_at?: string | null;
          completed_by?: string | null;
          created_at?: string;
          created_by?: string | null;
          deadline?: string | null;
          details?: Json;
          event_id?: string;
          id?: string;
          notes?: string | null;
          priority?: number;
          status?: string;
          task_type?: string;
          title?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'ops_tasks_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['bubble_id'];
          },
        ];
      };
      order_items: {
        Row: {
          bubble_id: string | null;
          id: string;
          item: string | null;
          line_total: number | null;
          notes: string | null;
          order_id: string;
          parent_order: string | null;
          place: number;
          product_id: string | null;
          qty: number | null;
          refund_id: string | null;
          refunded: number;
          size: string | null;
          status: string;
        };
        Insert: {
          bubble_id?: string | null;
          id?: string;
          item?: string | null;
          line_total?: number | null;
          notes?: string | null;
          order_id: string;
          parent_order?: string | null;
          place?: number;
          product_id?: string | null;
          qty?: number | null;
          refund_id?: string | null;
          refunded?: number;
          size?: string | null;
          status?: string;
        };
        Update: {
          bubble_id?: string | null;
          id?: string;
          item?: string | null;
          line_total?: number | null;
          notes?: string | null;
          order_id?: string;
          parent_order?: string | null;
          place?: number;
          product_id?: string | null;
          qty?: number | null;
          refund_id?: string | null;
          refunded?: number;
          size?: string | null;
          status?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'order_items_order_id_fkey';
            columns: ['order_id'];
            isOneToOne: false;
            referencedRelation: 'orders';
            referencedColumns: ['id'];
          },
        ];
      };
      order_logs: {
        Row: {
          bubble_id: string;
          created_by: string | null;
          created_date: string | null;
          id: string;
          log: string;
          parent_order: string;
        };
        Insert: {
          bubble_id?: string;
          created_by?: string | null;
          created_date?: string | null;
          id?: string;
          log: string;
          parent_order: string;
        };
        Update: {
          bubble_id?: string;
          created_by?: string | null;
          created_date?: string | null;
          id?: string;
          log?: string;
          parent_order?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'order_logs_parent_order_fkey';
            columns: ['parent_order'];
            isOneToOne: false;
            referencedRelation: 'orders';
            referencedColumns: ['bubble_id'];
          },
        ];
      };
      orders: {
        Row: {
          acknowledged_by: string | null;
          acknowledged_date: string | null;
          bubble_id: string;
          charge_id: string | null;
          created_at: string;
          created_date: string | null;
          customer: string | null;
          delivered_by: string | null;
          delivered_date: string | null;
          delivery_method: string | null;
          id: string;
          items: string[];
          notes: string | null;
          order_id: number | null;
          order_total: number | null;
          payment_status: string | null;
          refunded: number;
          shipping_address: string | null;
          shipping_cost: number | null;
          shipping_method: string | null;
          shipping_tracking: string | null;
          status: string;
          stripe_payment_intent_id: string | null;
          sub_total: number | null;
        };
        Insert: {
          acknowledged_by?: string | null;
          acknowledged_date?: string | null;
          bubble_id: string;
          charge_id?: string | null;
          created_at?: string;
          created_date?: string | null;
          customer?: string | null;
          delivered_by?: string | null;
          delivered_date?: string | null;
          delivery_method?: string | null;
          id?: string;
          items?: string[];
          notes?: string | null;
          order_id?: number | null;
          order_total?: number | null;
          payment_status?: string | null;
          refunded?: number;
          shipping_address?: string | null;
          shipping_cost?: number | null;
          shipping_method?: string | null;
          shipping_tracking?: string | null;
          status?: string;
          stripe_payment_intent_id?: string | null;
          sub_total?: number | null;
        };
        Update: {
          acknowledged_by?: string | null;
          acknowledged_date?: string | null;
          bubble_id?: string;
          charge_id?: string | null;
          created_at?: string;
          created_date?: string | null;
          customer?: string | null;
          delivered_by?: string | null;
          delivered_date?: string | null;
          delivery_method?: string | null;
          id?: string;
          items?: string[];
          notes?: string | null;
          order_id?: number | null;
          order_total?: number | null;
          payment_status?: string | null;
          refunded?: number;
          shipping_address?: string | null;
          shipping_cost?: number | null;
          shipping_method?: string | null;
          shipping_tracking?: string | null;
          status?: string;
          stripe_payment_intent_id?: string | null;
          sub_total?: number | null;
        };
        Relationships: [
          {
            foreignKeyName: 'orders_customer_fkey';
            columns: ['customer'];
            isOneToOne: false;
            referencedRelation: 'users';
            referencedColumns: ['bubble_user_id'];
          },
        ];
      };
      patients: {
        Row: {
          age: number | null;
          bubble_id: string;
          created_at: string;
          created_by: string | null;
          dob: string | null;
          first_last: string | null;
          first_name: string | null;
          gender: string | null;
          id: string;
          last_name: string | null;
        };
        Insert: {
          age?: number | null;
          bubble_id: string;
          created_at?: string;
          created_by?: string | null;
          dob?: string | null;
          first_last?: string | null;
          first_name?: string | null;
          gender?: string | null;
          id?: string;
          last_name?: string | null;
        };
        Update: {
          age?: number | null;
          bubble_id?: string;
          created_at?: string;
          created_by?: string | null;
          dob?: string | null;
          first_last?: string | null;
          first_name?: string | null;
          gender?: string | null;
          id?: string;
          last_name?: string | null;
        };
        Relationships: [];
      };
      pinned_messages: {
        Row: {
          id: string;
          message_id: string;
          pinned_at: string;
          pinned_by: string | null;
          thread_id: string;
        };
        Insert: {
          id?: string;
          message_id: string;
          pinned_at?: string;
          pinned_by?: string | null;
          thread_id: string;
        };
        Update: {
          id?: string;
          message_id?: string;
          pinned_at?: string;
          pinned_by?: string | null;
          thread_id?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'pinned_messages_message_id_fkey';
            columns: ['message_id'];
            isOneToOne: true;
            referencedRelation: 'messages';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'pinned_messages_pinned_by_fkey';
            columns: ['pinned_by'];
            isOneToOne: false;
            referencedRelation: 'chat_users';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'pinned_messages_thread_id_fkey';
            columns: ['thread_id'];
            isOneToOne: false;
            referencedRelation: 'threads';
            referencedColumns: ['id'];
          },
        ];
      };
      project_notes: {
        Row: {
          author_id: string | null;
          author_name: string | null;
          author_photo: string | null;
          created_at: string;
          id: string;
          note_text: string;
          note_type: string;
          project_id: string;
        };
        Insert: {
          author_id?: string | null;
          author_name?: string | null;
          author_photo?: string | null;
          created_at?: string;
          id?: string;
          note_text: string;
          note_type?: string;
          project_id: string;
        };
        Update: {
          author_id?: string | null;
          author_name?: string | null;
          author_photo?: string | null;
          created_at?: string;
          id?: string;
          note_text?: string;
          note_type?: string;
          project_id?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'project_notes_project_id_fkey';
            columns: ['project_id'];
            isOneToOne: false;
            referencedRelation: 'projects';
            referencedColumns: ['id'];
          },
        ];
      };
      projects: {
        Row: {
          bubble_id: string | null;
          client_name: string | null;
          created_at: string;
          event_type: string | null;
          guest_count: number | null;
          hub_status: string | null;
          id: string;
          include_hydration: boolean | null;
          include_lgbtq: boolean | null;
          payment_status: string | null;
          project_name: string | null;
          project_number: number | null;
          project_status: string | null;
          source_session_id: string | null;
          state_abbr: string | null;
          updated_at: string;
          venue_address: string | null;
          venue_name: string | null;
        };
        Insert: {
          bubble_id?: string | null;
          client_name?: string | null;
          created_at?: string;
          event_type?: string | null;
          guest_count?: number | null;
          hub_status?: string | null;
          id?: string;
          include_hydration?: boolean | null;
          include_lgbtq?: boolean | null;
          payment_status?: string | null;
          project_name?: string | null;
          project_number?: number | null;
          project_status?: string | null;
          source_session_id?: string | null;
          state_abbr?: string | null;
          updated_at?: string;
          venue_address?: string | null;
          venue_name?: string | null;
        };
        Update: {
          bubble_id?: string | null;
          client_name?: string | null;
          created_at?: string;
          event_type?: string | null;
          guest_count?: number | null;
          hub_status?: string | null;
          id?: string;
          include_hydration?: boolean | null;
          include_lgbtq?: boolean | null;
          payment_status?: string | null;
          project_name?: string | null;
          project_number?: number | null;
          project_status?: string | null;
          source_session_id?: string | null;
          state_abbr?: string | null;
          updated_at?: string;
          venue_address?: string | null;
          venue_name?: string | null;
        };
        Relationships: [];
      };
      protocol_sessions: {
        Row: {
          auto_narrative: string | null;
          chart_id: string;
          ended_at: string | null;
          events: Json;
          id: string;
          protocol_type: string;
          scribe_id: string | null;
          started_at: string;
        };
        Insert: {
          auto_narrative?: string | null;
          chart_id: string;
          ended_at?: string | null;
          events?: Json;
          id?: string;
          protocol_type: string;
          scribe_id?: string | null;
          started_at?: string;
        };
        Update: {
          auto_narrative?: string | null;
          chart_id?: string;
          ended_at?: string | null;
          events?: Json;
          id?: string;
          protocol_type?: string;
          scribe_id?: string | null;
          started_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'protocol_sessions_chart_id_fkey';
            columns: ['chart_id'];
            isOneToOne: false;
            referencedRelation: 'charts';
            referencedColumns: ['id'];
          },
        ];
      };
      recreational_drugs: {
        Row: {
          category: string | null;
          critical_interactions: string | null;
          description: string | null;
          id: string;
          intended_use: string | null;
          is_active: boolean;
          name: string;
          onset_duration: string | null;
          signs_to_watch: string | null;
          street_names: string[] | null;
          suggested_treatments: string | null;
        };
        Insert: {
          category?: string | null;
          critical_interactions?: string | null;
          description?: string | null;
          id?: string;
          intended_use?: string | null;
          is_active?: boolean;
          name: string;
          onset_duration?: string | null;
          signs_to_watch?: string | null;
          street_names?: string[] | null;
          suggested_treatments?: string | null;
        };
        Update: {
          category?: string | null;
          critical_interactions?: string | null;
          description?: string | null;
          id?: string;
          intended_use?: string | null;
          is_active?: boolean;
          name?: string;
          onset_duration?: string | null;
          signs_to_watch?: string | null;
          street_names?: string[] | null;
          suggested_treatments?: string | null;
        };
        Relationships: [];
      };
      recruitment_activity: {
        Row: {
          actor_id: string | null;
          candidate_id: string;
          created_at: string;
          event_type: string;
          id: string;
          number: number;
          payload: Json | null;
        };
        Insert: {
          actor_id?: string | null;
          candidate_id: string;
          created_at?: string;
          event_type: string;
          id?: string;
          payload?: Json | null;
        };
        Update: {
          actor_id?: string | null;
          candidate_id?: string;
          created_at?: string;
          event_type?: string;
          id?: string;
          payload?: Json | null;
        };
        Relationships: [
          {
            foreignKeyName: 'recruitment_activity_actor_id_fkey';
            columns: ['actor_id'];
            isOneToOne: false;
            referencedRelation: 'users';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'recruitment_activity_candidate_id_fkey';
            columns: ['candidate_id'];
            isOneToOne: false;
            referencedRelation: 'candidates';
            referencedColumns: ['id'];
          },
        ];
      };
      reference_inservice_completions: {
        Row: {
          certification_level: string;
          completed_at: string;
          id: string;
          inservice_id: string;
          provider_name: string;
          signature_data: string | null;
          status: string;
          supervisor_name: string | null;
          supervisor_signed_at: string | null;
          updated_at: string;
          user_id: string;
          version: string;
        };
        Insert: {
          certification_level: string;
          completed_at?: string;
          id?: string;
          inservice_id: string;
          provider_name?: string;
          signature_data?: string | null;
          status?: string;
          supervisor_name?: string | null;
          supervisor_signed_at?: string | null;
          updated_at?: string;
          user_id: string;
          version: string;
        };
        Update: {
          certification_level?: string;
          completed_at?: string;
          id?: string;
          inservice_id?: string;
          provider_name?: string;
          signature_data?: string | null;
          status?: string;
          supervisor_name?: string | null;
          supervisor_signed_at?: string | null;
          updated_at?: string;
          user_id?: string;
          version?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'reference_inservice_completions_inservice_id_fkey';
            columns: ['inservice_id'];
            isOneToOne: false;
            referencedRelation: 'reference_inservices';
            referencedColumns: ['id'];
          },
        ];
      };
      reference_inservice_sections: {
        Row: {
          content: string;
          icon: string | null;
          id: string;
          inservice_id: string;
          key_point: string | null;
          sort_order: number;
          title: string;
        };
        Insert: {
          content?: string;
          icon?: string | null;
          id?: string;
          inservice_id: string;
          key_point?: string | null;
          sort_order: number;
          title: string;
        };
        Update: {
          content?: string;
          icon?: string | null;
          id?: string;
          inservice_id?: string;
          key_point?: string | null;
          sort_order?: number;
          title?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'reference_inservice_sections_inservice_id_fkey';
            columns: ['inservice_id'];
            isOneToOne: false;
            referencedRelation: 'reference_inservices';
            referencedColumns: ['id'];
          },
        ];
      };
      reference_inservice_supervisor_signoffs: {
        Row: {
          completion_id: string;
          created_at: string;
          id: string;
          signed_at: string | null;
          status: string;
          supervisor_name: string | null;
        };
        Insert: {
          completion_id: string;
          created_at?: string;
          id?: string;
          signed_at?: string | null;
          status?: string;
          supervisor_name?: string | null;
        };
        Update: {
          completion_id?: string;
          created_at?: string;
          id?: string;
          signed_at?: string | null;
          status?: string;
          supervisor_name?: string | null;
        };
        Relationships: [
          {
            foreignKeyName: 'reference_inservice_supervisor_signoffs_completion_id_fkey';
            columns: ['completion_id'];
            isOneToOne: false;
            referencedRelation: 'reference_inservice_completions';
            referencedColumns: ['id'];
          },
        ];
      };
      reference_inservices: {
        Row: {
          active: boolean;
          created_at: string;
          description: string | null;
          id: string;
          pdf_url: string | null;
          slug: string;
          title: string;
          version: string;
        };
        Insert: {
          active?: boolean;
          created_at?: string;
          description?: string | null;
          id?: string;
          pdf_url?: string | null;
          slug: string;
          title: string;
          version?: string;
        };
        Update: {
          active?: boolean;
          created_at?: string;
          description?: string | null;
          id?: string;
          pdf_url?: string | null;
          slug?: string;
          title?: string;
          version?: string;
        };
        Relationships: [];
      };
      report_confirmation_requests: {
        Row: {
          auto_deceased_count: number;
          created_at: string;
          deceased_count: number | null;
          decided_at: string | null;
          decided_by: string | null;
          event_id: string;
          id: string;
          period_end_at: string;
          period_start_at: string;
          schedule_id: string;
          status: string;
        };
        Insert: {
          auto_deceased_count: number;
          created_at?: string;
          deceased_count?: number | null;
          decided_at?: string | null;
          decided_by?: string | null;
          event_id: string;
          id?: string;
          period_end_at: string;
          period_start_at: string;
          schedule_id: string;
          status?: string;
        };
        Update: {
          auto_deceased_count?: number;
          created_at?: string;
          deceased_count?: number | null;
          decided_at?: string | null;
          decided_by?: string | null;
          event_id?: string;
          id?: string;
          period_end_at?: string;
          period_start_at?: string;
          schedule_id?: string;
          status?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'report_confirmation_requests_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'report_confirmation_requests_schedule_id_fkey';
            columns: ['schedule_id'];
            isOneToOne: true;
            referencedRelation: 'event_progress_report_schedules';
            referencedColumns: ['id'];
          },
        ];
      };
      rs_dates: {
        Row: {
          bubble_id: string | null;
          created_at: string;
          date: string;
          end_time: string | null;
          id: string;
          selected_services: string[] | null;
          session_id: string;
          start_time: string | null;
        };
        Insert: {
          bubble_id?: string | null;
          created_at?: string;
          date: string;
          end_time?: string | null;
          id?: string;
          selected_services?: string[] | null;
          session_id: string;
          start_time?: string | null;
        };
        Update: {
          bubble_id?: string | null;
          created_at?: string;
          date?: string;
          end_time?: string | null;
          id?: string;
          selected_services?: string[] | null;
          session_id?: string;
          start_time?: string | null;
        };
        Relationships: [];
      };
      rs_services: {
        Row: {
          bubble_id: string | null;
          created_at: string;
          date_id: string;
          id: string;
          quantity: number | null;
          service_name: string;
          session_id: string;
        };
        Insert: {
          bubble_id?: string | null;
          created_at?: string;
          date_id: string;
          id?: string;
          quantity?: number | null;
          service_name: string;
          session_id: string;
        };
        Update: {
          bubble_id?: string | null;
          created_at?: string;
          date_id?: string;
          id?: string;
          quantity?: number | null;
          service_name?: string;
          session_id?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'rs_services_date_id_fkey';
            columns: ['date_id'];
            isOneToOne: false;
            referencedRelation: 'rs_dates';
            referencedColumns: ['id'];
          },
        ];
      };
      rs_sessions: {
        Row: {
          company: string | null;
          contact_email: string | null;
          contact_name: string | null;
          contact_phone: string | null;
          created_at: string;
          id: string;
          notes: string | null;
          project_name: string | null;
          project_type: string | null;
          raw_bubble_data: Json;
          state: string | null;
          status: string;
          venue: string | null;
        };
        Insert: {
          company?: string | null;
          contact_email?: string | null;
          contact_name?: string | null;
          contact_phone?: string | null;
          created_at?: string;
          id?: string;
          notes?: string | null;
          project_name?: string | null;
          project_type?: string | null;
          raw_bubble_data?: Json;
          state?: string | null;
          status?: string;
          venue?: string | null;
        };
        Update: {
          company?: string | null;
          contact_email?: string | null;
          contact_name?: string | null;
          contact_phone?: string | null;
          created_at?: string;
          id?: string;
          notes?: string | null;
          project_name?: string | null;
          project_type?: string | null;
          raw_bubble_data?: Json;
          state?: string | null;
          status?: string;
          venue?: string | null;
        };
        Relationships: [];
      };
      shift_interest: {
        Row: {
          admin_outcome: string | null;
          admin_outcome_at: string | null;
          admin_outcome_notes: string | null;
          answered_end: string | null;
          answered_start: string | null;
          answered_type: string | null;
          created_at: string;
          event: string | null;
          id: string;
          lost_to_shift: string | null;
          reaffirm_required_at: string | null;
          reason: string | null;
          shift_bubble_id: string;
          shift_id: string | null;
          state: string;
          updated_at: string;
          user_id: string;
        };
        Insert: {
          admin_outcome?: string | null;
          admin_outcome_at?: string | null;
          admin_outcome_notes?: string | null;
          answered_end?: string | null;
          answered_start?: string | null;
          answered_type?: string | null;
          created_at?: string;
          event?: string | null;
          id?: string;
          lost_to_shift?: string | null;
          reaffirm_required_at?: string | null;
          reason?: string | null;
          shift_bubble_id: string;
          shift_id?: string | null;
          state: string;
          updated_at?: string;
          user_id: string;
        };
        Update: {
          admin_outcome?: string | null;
          admin_outcome_at?: string | null;
          admin_outcome_notes?: string | null;
          answered_end?: string | null;
          answered_start?: string | null;
          answered_type?: string | null;
          created_at?: string;
          event?: string | null;
          id?: string;
          lost_to_shift?: string | null;
          reaffirm_required_at?: string | null;
          reason?: string | null;
          shift_bubble_id?: string;
          shift_id?: string | null;
          state?: string;
          updated_at?: string;
          user_id?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'shift_interest_event_fkey';
            columns: ['event'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['bubble_id'];
          },
          {
            foreignKeyName: 'shift_interest_shift_id_fkey';
            columns: ['shift_id'];
            isOneToOne: false;
            referencedRelation: 'shifts';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'shift_interest_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'users';
            referencedColumns: ['id'];
          },
        ];
      };
      shift_rollover_pending: {
        Row: {
          answered_at: string | null;
          boundary_at: string;
          created_at: string;
          id: string;
          next_shift_id: string;
          prev_shift_id: string;
          reason: string | null;
          status: string;
          user_id: string;
        };
        Insert: {
          answered_at?: string | null;
          boundary_at: string;
          created_at?: string;
          id?: string;
          next_shift_id: string;
          prev_shift_id: string;
          reason?: string | null;
          status?: string;
          user_id: string;
        };
        Update: {
          answered_at?: string | null;
          boundary_at?: string;
          created_at?: string;
          id?: string;
          next_shift_id?: string;
          prev_shift_id?: string;
          reason?: string | null;
          status?: string;
          user_id?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'shift_rollover_pending_next_shift_id_fkey';
            columns: ['next_shift_id'];
            isOneToOne: false;
            referencedRelation: 'shifts';
            referencedColumns: ['bubble_id'];
          },
          {
            foreignKeyName: 'shift_rollover_pending_prev_shift_id_fkey';
            columns: ['prev_shift_id'];
            isOneToOne: false;
            referencedRelation: 'shifts';
            referencedColumns: ['bubble_id'];
          },
          {
            foreignKeyName: 'shift_rollover_pending_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'users';
            referencedColumns: ['id'];
          },
        ];
      };
      shift_trade_requests: {
        Row: {
          bubble_id: string;
          created_date: string;
          id: string;
          modified_date: string;
          notes: string | null;
          original_provider: string | null;
          request_type: string;
          requesting_provider: string;
          resolved_by: string | null;
          resolved_date: string | null;
          shift: string;
          status: string;
          sync_source: string | null;
        };
        Insert: {
          bubble_id: string;
          created_date?: string;
          id?: string;
          modified_date?: string;
          notes?: string | null;
          original_provider?: string | null;
          request_type?: string;
          requesting_provider: string;
          resolved_by?: string | null;
          resolved_date?: string | null;
          shift: string;
          status?: string;
          sync_source?: string | null;
        };
        Update: {
          bubble_id?: string;
          created_date?: string;
          id?: string;
          modified_date?: string;
          notes?: string | null;
          original_provider?: string | null;
          request_type?: string;
          requesting_provider?: string;
          resolved_by?: string | null;
          resolved_date?: string | null;
          shift?: string;
          status?: string;
          sync_source?: string | null;
        };
        Relationships: [
          {
            foreignKeyName: 'shift_trade_requests_requesting_provider_fkey';
            columns: ['requesting_provider'];
            isOneToOne: false;
            referencedRelation: 'users';
            referencedColumns: ['bubble_user_id'];
          },
        ];
      };
      shift_withdrawals: {
        Row: { id: string; is_secret: boolean; shift_ids: string[]; withdrawn_at: string };
        Insert: { id?: string; is_secret?: boolean; shift_ids: string[]; withdrawn_at?: string };
        Update: { id?: string; is_secret?: boolean; shift_ids?: string[]; withdrawn_at?: string };
        Relationships: [];
      };
      shifts: {
        Row: {
          assigned_facility: string | null;
          assigned_unit: string | null;
          bubble_id: string;
          clock_in: string | null;
          clock_out: string | null;
          confirmation: string | null;
          created_by: string | null;
          created_date: string;
          enroute: string | null;
          enroute_eta: string | null;
          event: string | null;
          id: string;
          last_extended_at: string | null;
          last_nudged_at: string | null;
          mode: string | null;
          modified_date: string;
          provider: string | null;
          requires_wrap_up: boolean | null;
          shift_end_date: string | null;
          shift_notes: string | null;
          shift_start_date: string | null;
          state_visibility: string[] | null;
          status: string;
          sync_source: string | null;
          tab: string | null;
          tech_bag_required: boolean | null;
          timesheets: string[] | null;
          trade_notes: string | null;
          trade_offered_at: string | null;
          trade_requested: boolean | null;
          type: string | null;
          wrap_up_completed: boolean | null;
          wrap_up_notes: string | null;
          wrap_up_released_by: string | null;
          wrap_up_submitted_at: string | null;
        };
        Insert: {
          assigned_facility?: string | null;
          assigned_unit?: string | null;
          bubble_id: string;
          clock_in?: string | null;
          clock_out?: string | null;
          confirmation?: string | null;
          created_by?: string | null;
          created_date?: string;
          enroute?: string | null;
          enroute_eta?: string | null;
          event?: string | null;
          id?: string;
          last_extended_at?: string | null;
          last_nudged_at?: string | null;
          mode?: string | null;
          modified_date?: string;
          provider?: string | null;
          requires_wrap_up?: boolean | null;
          shift_end_date?: string | null;
          shift_notes?: string | null;
          shift_start_date?: string | null;
          state_visibility?: string[] | null;
          status?: string;
          sync_source?: string | null;
          tab?: string | null;
          tech_bag_required?: boolean | null;
          timesheets?: string[] | null;
          trade_notes?: string | null;
          trade_offered_at?: string | null;
          trade_requested?: boolean | null;
          type?: string | null;
          wrap_up_completed?: boolean | null;
          wrap_up_notes?: string | null;
          wrap_up_released_by?: string | null;
          wrap_up_submitted_at?: string | null;
        };
        Update: {
          assigned_facility?: string | null;
          assigned_unit?: string | null;
          bubble_id?: string;
          clock_in?: string | null;
          clock_out?: string | null;
          confirmation?: string | null;
          created_by?: string | null;
          created_date?: string;
          enroute?: string | null;
          enroute_eta?: string | null;
          event?: string | null;
          id?: string;
          last_extended_at?: string | null;
          last_nudged_at?: string | null;
          mode?: string | null;
          modified_date?: string;
          provider?: string | null;
          requires_wrap_up?: boolean | null;
          shift_end_date?: string | null;
          shift_notes?: string | null;
          shift_start_date?: string | null;
          state_visibility?: string[] | null;
          status?: string;
          sync_source?: string | null;
          tab?: string | null;
          tech_bag_required?: boolean | null;
          timesheets?: string[] | null;
          trade_notes?: string | null;
          trade_offered_at?: string | null;
          trade_requested?: boolean | null;
          type?: string | null;
          wrap_up_completed?: boolean | null;
          wrap_up_notes?: string | null;
          wrap_up_released_by?: string | null;
          wrap_up_submitted_at?: string | null;
        };
        Relationships: [
          {
            foreignKeyName: 'shifts_event_fkey';
            columns: ['event'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['bubble_id'];
          },
        ];
      };
      sms_channel_reads: {
        Row: { channel_tag: string; last_read_at: string; user_id: string };
        Insert: { channel_tag: string; last_read_at?: string; user_id: string };
        Update: { channel_tag?: string; last_read_at?: string; user_id?: string };
        Relationships: [];
      };
      sms_contacts: {
        Row: {
          avatar_url: string | null;
          bubble_user_id: string | null;
          candidate_id: string | null;
          chat_user_id: string | null;
          display_name: string | null;
          id: string;
          is_internal: boolean;
          labeled_by: string | null;
          phone_e164: string;
          superseded_by_phone_e164: string | null;
          updated_at: string;
        };
        Insert: {
          avatar_url?: string | null;
          bubble_user_id?: string | null;
          candidate_id?: string | null;
          chat_user_id?: string | null;
          display_name?: string | null;
          id?: string;
          is_internal?: boolean;
          labeled_by?: string | null;
          phone_e164: string;
          superseded_by_phone_e164?: string | null;
          updated_at?: string;
        };
        Update: {
          avatar_url?: string | null;
          bubble_user_id?: string | null;
          candidate_id?: string | null;
          chat_user_id?: string | null;
          display_name?: string | null;
          id?: string;
          is_internal?: boolean;
          labeled_by?: string | null;
          phone_e164?: string;
          superseded_by_phone_e164?: string | null;
          updated_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'sms_contacts_chat_user_id_fkey';
            columns: ['chat_user_id'];
            isOneToOne: false;
            referencedRelation: 'chat_users';
            referencedColumns: ['id'];
          },
        ];
      };
      sms_conversation_archived: {
        Row: { archived_at: string; archived_by: string; channel_tag: string; phone_number: string };
        Insert: { archived_at?: string; archived_by: string; channel_tag: string; phone_number: string };
        Update: { archived_at?: string; archived_by?: string; channel_tag?: string; phone_number?: string };
        Relationships: [];
      };
      sms_conversation_resolved: {
        Row: {
          channel_tag: string;
          id: string;
          phone_number: string;
          resolved_at: string;
          resolved_by: string | null;
        };
        Insert: {
          channel_tag: string;
          id?: string;
          phone_number: string;
          resolved_at?: string;
          resolved_by?: string | null;
        };
        Update: {
          channel_tag?: string;
          id?: string;
          phone_number?: string;
          resolved_at?: string;
          resolved_by?: string | null;
        };
        Relationships: [];
      };
      sms_conversation_snoozed: {
        Row: {
          channel_tag: string;
          id: string;
          phone_number: string;
          snoozed_by: string | null;
          snoozed_until: string;
        };
        Insert: {
          channel_tag: string;
          id?: string;
          phone_number: string;
          snoozed_by?: string | null;
          snoozed_until: string;
        };
        Update: {
          channel_tag?: string;
          id?: string;
          phone_number?: string;
          snoozed_by?: string | null;
          snoozed_until?: string;
        };
        Relationships: [];
      };
      sms_message_reads: {
        Row: { communication_log_id: string; read_at: string; user_id: string };
        Insert: { communication_log_id: string; read_at?: string; user_id: string };
        Update: { communication_log_id?: string; read_at?: string; user_id?: string };
        Relationships: [
          {
            foreignKeyName: 'sms_message_reads_communication_log_id_fkey';
            columns: ['communication_log_id'];
            isOneToOne: false;
            referencedRelation: 'communication_logs';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'sms_message_reads_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'chat_users';
            referencedColumns: ['id'];
          },
        ];
      };
      sms_notification_preferences: {
        Row: {
          quiet_hours_enabled: boolean | null;
          quiet_hours_end: number | null;
          quiet_hours_start: number | null;
          reminders_muted: boolean | null;
          reminders_snoozed_until: string | null;
          updated_at: string;
          user_id: string;
        };
        Insert: {
          quiet_hours_enabled?: boolean | null;
          quiet_hours_end?: number | null;
          quiet_hours_start?: number | null;
          reminders_muted?: boolean | null;
          reminders_snoozed_until?: string | null;
          updated_at?: string;
          user_id: string;
        };
        Update: {
          quiet_hours_enabled?: boolean | null;
          quiet_hours_end?: number | null;
          quiet_hours_start?: number | null;
          reminders_muted?: boolean | null;
          reminders_snoozed_until?: string | null;
          updated_at?: string;
          user_id?: string;
        };
        Relationships: [];
      };
      sms_shift_confirmations: {
        Row: {
          confirmation_code: string | null;
          confirmed_at: string | null;
          confirmed_via: string | null;
          event_name: string | null;
          id: string;
          message_sent: string | null;
          phone_number: string;
          provider_bubble_id: string;
          requested_at: string;
          requested_by: string | null;
          requested_by_name: string | null;
          shift_bubble_id: string;
          shift_date: string | null;
          shift_end: string | null;
          shift_type: string | null;
          status: string;
          venue_name: string | null;
        };
        Insert: {
          confirmation_code?: string | null;
          confirmed_at?: string | null;
          confirmed_via?: string | null;
          event_name?: string | null;
          id?: string;
          message_sent?: string | null;
          phone_number: string;
          provider_bubble_id: string;
          requested_at?: string;
          requested_by?: string | null;
          requested_by_name?: string | null;
          shift_bubble_id: string;
          shift_date?: string | null;
          shift_end?: string | null;
          shift_type?: string | null;
          status?: string;
          venue_name?: string | null;
        };
        Update: {
          confirmation_code?: string | null;
          confirmed_at?: string | null;
          confirmed_via?: string | null;
          event_name?: string | null;
          id?: string;
          message_sent?: string | null;
          phone_number?: string;
          provider_bubble_id?: string;
          requested_at?: string;
          requested_by?: string | null;
          requested_by_name?: string | null;
          shift_bubble_id?: string;
          shift_date?: string | null;
          shift_end?: string | null;
          shift_type?: string | null;
          status?: string;
          venue_name?: string | null;
        };
        Relationships: [];
      };
      support_items: {
        Row: {
          active: boolean;
          body: string | null;
          created_at: string;
          display_order: number;
          id: string;
          metadata: Json;
          section: string;
          subtitle: string | null;
          title: string;
        };
        Insert: {
          active?: boolean;
          body?: string | null;
          created_at?: string;
          display_order?: number;
          id?: string;
          metadata?: Json;
          section: string;
          subtitle?: string | null;
          title: string;
        };
        Update: {
          active?: boolean;
          body?: string | null;
          created_at?: string;
          display_order?: number;
          id?: string;
          metadata?: Json;
          section?: string;
          subtitle?: string | null;
          title?: string;
        };
        Relationships: [];
      };
      sv3_charts: {
        Row: {
          admit: boolean | null;
          age: number | null;
          als_level_of_care: string | null;
          arrival_method: string | null;
          bubble_id: string;
          cad_number: string | null;
          chief_complaint: string | null;
          company_department: string | null;
          discharge_time: string | null;
          disposition: string | null;
          dob: string | null;
          event_id: string | null;
          event_name: string | null;
          first_name: string | null;
          gender: string | null;
          general_impression: string | null;
          has_refusal_signature: boolean | null;
          intake_person_first_name: string | null;
          intake_person_id: string | null;
          intake_person_last_name: string | null;
          intake_provider_name: string | null;
          intake_time: string | null;
          last_name: string | null;
          legacy_id: number | null;
          medical_unit_name: string | null;
          narrative: string | null;
          otc_dosage: string | null;
          otc_medication: string | null;
          patient_category: string | null;
          patient_name: string | null;
          patient_type: string | null;
          primary_caregiver_id: string | null;
          refusal_witness_name: string | null;
          refused_hospitalization: boolean | null;
          refused_hospitalization_time: string | null;
          tag_color: string | null;
          treatment_area: string | null;
          treatment_comments: string | null;
          treatment_given: string | null;
          under_the_influence: boolean | null;
          updated_at: string | null;
          venue_name: string | null;
        };
        Insert: {
          admit?: boolean | null;
          age?: number | null;
          als_level_of_care?: string | null;
          arrival_method?: string | null;
          bubble_id: string;
          cad_number?: string | null;
          chief_complaint?: string | null;
          company_department?: string | null;
          discharge_time?: string | null;
          disposition?: string | null;
          dob?: string | null;
          event_id?: string | null;
          event_name?: string | null;
          first_name?: string | null;
          gender?: string | null;
          general_impression?: string | null;
          has_refusal_signature?: boolean | null;
          intake_person_first_name?: string | null;
          intake_person_id?: string | null;
          intake_person_last_name?: string | null;
          intake_provider_name?: string | null;
          intake_time?: string | null;
          last_name?: string | null;
          legacy_id?: number | null;
          medical_unit_name?: string | null;
          narrative?: string | null;
          otc_dosage?: string | null;
          otc_medication?: string | null;
          patient_category?: string | null;
          patient_name?: string | null;
          patient_type?: string | null;
          primary_caregiver_id?: string | null;
          refusal_witness_name?: string | null;
          refused_hospitalization?: boolean | null;
          refused_hospitalization_time?: string | null;
          tag_color?: string | null;
          treatment_area?: string | null;
          treatment_comments?: string | null;
          treatment_given?: string | null;
          under_the_influence?: boolean | null;
          updated_at?: string | null;
          venue_name?: string | null;
        };
        Update: {
          admit?: boolean | null;
          age?: number | null;
          als_level_of_care?: string | null;
          arrival_method?: string | null;
          bubble_id?: string;
          cad_number?: string | null;
          chief_complaint?: string | null;
          company_department?: string | null;
          discharge_time?: string | null;
          disposition?: string | null;
          dob?: string | null;
          event_id?: string | null;
          event_name?: string | null;
          first_name?: string | null;
          gender?: string | null;
          general_impression?: string | null;
          has_refusal_signature?: boolean | null;
          intake_person_first_name?: string | null;
          intake_person_id?: string | null;
          intake_person_last_name?: string | null;
          intake_provider_name?: string | null;
          intake_time?: string | null;
          last_name?: string | null;
          legacy_id?: number | null;
          medical_unit_name?: string | null;
          narrative?: string | null;
          otc_dosage?: string | null;
          otc_medication?: string | null;
          patient_category?: string | null;
          patient_name?: string | null;
          patient_type?: string | null;
          primary_caregiver_id?: string | null;
          refusal_witness_name?: string | null;
          refused_hospitalization?: boolean | null;
          refused_hospitalization_time?: string | null;
          tag_color?: string | null;
          treatment_area?: string | null;
          treatment_comments?: string | null;
          treatment_given?: string | null;
          under_the_influence?: boolean | null;
          updated_at?: string | null;
          venue_name?: string | null;
        };
        Relationships: [];
      };
      task_lists: {
        Row: { created_at: string; id: string; owner: string };
        Insert: { created_at?: string; id?: string; owner: string };
        Update: { created_at?: string; id?: string; owner?: string };
        Relationships: [];
      };
      tasks: {
        Row: {
          completed_at: string | null;
          created_at: string;
          due_date: string | null;
          id: string;
          list_id: string;
          notes: string | null;
          status: string;
          title: string;
          updated_at: string;
        };
        Insert: {
          completed_at?: string | null;
          created_at?: string;
          due_date?: string | null;
          id?: string;
          list_id: string;
          notes?: string | null;
          status?: string;
          title: string;
          updated_at?: string;
        };
        Update: {
          completed_at?: string | null;
          created_at?: string;
          due_date?: string | null;
          id?: string;
          list_id?: string;
          notes?: string | null;
          status?: string;
          title?: string;
          updated_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'tasks_list_id_fkey';
            columns: ['list_id'];
            isOneToOne: false;
            referencedRelation: 'task_lists';
            referencedColumns: ['id'];
          },
        ];
      };
      theme_modes: {
        Row: { mode: string; user_id: string };
        Insert: { mode: string; user_id: string };
        Update: { mode?: string; user_id?: string };
        Relationships: [];
      };
      thread_members: {
        Row: {
          archived: boolean;
          joined_at: string;
          last_read_at: string | null;
          muted: boolean;
          muted_until: string | null;
          notification_pref: string;
          pin_order: number | null;
          pinned: boolean;
          role: string;
          starred: boolean;
          thread_id: string;
          user_id: string;
        };
        Insert: {
          archived?: boolean;
          joined_at?: string;
          last_read_at?: string | null;
          muted?: boolean;
          muted_until?: string | null;
          notification_pref?: string;
          pin_order?: number | null;
          pinned?: boolean;
          role?: string;
          starred?: boolean;
          thread_id: string;
          user_id: string;
        };
        Update: {
          archived?: boolean;
          joined_at?: string;
          last_read_at?: string | null;
          muted?: boolean;
          muted_until?: string | null;
          notification_pref?: string;
          pin_order?: number | null;
          pinned?: boolean;
          role?: string;
          starred?: boolean;
          thread_id?: string;
          user_id?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'thread_members_thread_id_fkey';
            columns: ['thread_id'];
            isOneToOne: false;
            referencedRelation: 'threads';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'thread_members_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'chat_users';
            referencedColumns: ['id'];
          },
        ];
      };
      threads: {
        Row: {
          channel_type: string | null;
          chart_id: string | null;
          created_at: string;
          created_by: string | null;
          description: string | null;
          division_visibility: string[] | null;
          event_id: string | null;
          icon: string | null;
          id: string;
          is_archived: boolean;
          name: string | null;
          project_id: string | null;
          type: string;
          updated_at: string;
          visibility_type: string | null;
          visible_regions: string[];
          visible_venues: string[];
        };
        Insert: {
          channel_type?: string | null;
          chart_id?: string | null;
          created_at?: string;
          created_by?: string | null;
          description?: string | null;
          division_visibility?: string[] | null;
          event_id?: string | null;
          icon?: string | null;
          id?: string;
          is_archived?: boolean;
          name?: string | null;
          project_id?: string | null;
          type: string;
          updated_at?: string;
          visibility_type?: string | null;
          visible_regions?: string[];
          visible_venues?: string[];
        };
        Update: {
          channel_type?: string | null;
          chart_id?: string | null;
          created_at?: string;
          created_by?: string | null;
          description?: string | null;
          division_visibility?: string[] | null;
          event_id?: string | null;
          icon?: string | null;
          id?: string;
          is_archived?: boolean;
          name?: string | null;
          project_id?: string | null;
          type?: string;
          updated_at?: string;
          visibility_type?: string | null;
          visible_regions?: string[];
          visible_venues?: string[];
        };
        Relationships: [
          {
            foreignKeyName: 'threads_created_by_fkey';
            columns: ['created_by'];
            isOneToOne: false;
            referencedRelation: 'chat_users';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'threads_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'threads_project_id_fkey';
            columns: ['project_id'];
            isOneToOne: false;
            referencedRelation: 'projects';
            referencedColumns: ['id'];
          },
        ];
      };
      timesheet_history: {
        Row: {
          changed_at: string;
          changed_by_auth_user_id: string | null;
          changed_by_bubble_id: string | null;
          changed_by_role: string | null;
          changed_by_users_id: string | null;
          field: string;
          id: string;
          new_value: string | null;
          old_value: string | null;
          reason: string | null;
          source: string;
          timesheet_id: string;
        };
        Insert: {
          changed_at?: string;
          changed_by_auth_user_id?: string | null;
          changed_by_bubble_id?: string | null;
          changed_by_role?: string | null;
          changed_by_users_id?: string | null;
          field: string;
          id?: string;
          new_value?: string | null;
          old_value?: string | null;
          reason?: string | null;
          source?: string;
          timesheet_id: string;
        };
        Update: {
          changed_at?: string;
          changed_by_auth_user_id?: string | null;
          changed_by_bubble_id?: string | null;
          changed_by_role?: string | null;
          changed_by_users_id?: string | null;
          field?: string;
          id?: string;
          new_value?: string | null;
          old_value?: string | null;
          reason?: string | null;
          source?: string;
          timesheet_id?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'timesheet_history_changed_by_users_id_fkey';
            columns: ['changed_by_users_id'];
            isOneToOne: false;
            referencedRelation: 'chat_users';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'timesheet_history_timesheet_id_fkey';
            columns: ['timesheet_id'];
            isOneToOne: false;
            referencedRelation: 'timesheets';
            referencedColumns: ['id'];
          },
        ];
      };
      timesheets: {
        Row: {
          actual_time_end: string | null;
          actual_time_start: string | null;
          approval_date_time: string | null;
          approver: string | null;
          begun_without_shift_at: string | null;
          bubble_id: string | null;
          category: string | null;
          check_in_lat: number | null;
          check_in_long: number | null;
          check_out_lat: number | null;
          check_out_long: number | null;
          contractor: string | null;
          created_at: string;
          edited_by_user: boolean | null;
          flags: string[];
          id: string;
          linked_event: string | null;
          notes: string | null;
          questions: string[];
          source_shift: string | null;
          status: string;
          task: string | null;
          time_end: string | null;
          time_interval: number | null;
          time_start: string | null;
          timesheet_date: string | null;
          total_time_worked: string | null;
          type: string | null;
          updated_at: string;
        };
        Insert: {
          actual_time_end?: string | null;
          actual_time_start?: string | null;
          approval_date_time?: string | null;
          approver?: string | null;
          begun_without_shift_at?: string | null;
          bubble_id?: string | null;
          category?: string | null;
          check_in_lat?: number | null;
          check_in_long?: number | null;
          check_out_lat?: number | null;
          check_out_long?: number | null;
          contractor?: string | null;
          created_at?: string;
          edited_by_user?: boolean | null;
          flags?: string[];
          id?: string;
          linked_event?: string | null;
          notes?: string | null;
          questions?: string[];
          source_shift?: string | null;
          status?: string;
          task?: string | null;
          time_end?: string | null;
          time_interval?: number | null;
          time_start?: string | null;
          timesheet_date?: string | null;
          total_time_worked?: string | null;
          type?: string | null;
          updated_at?: string;
        };
        Update: {
          actual_time_end?: string | null;
          actual_time_start?: string | null;
          approval_date_time?: string | null;
          approver?: string | null;
          begun_without_shift_at?: string | null;
          bubble_id?: string | null;
          category?: string | null;
          check_in_lat?: number | null;
          check_in_long?: number | null;
          check_out_lat?: number | null;
          check_out_long?: number | null;
          contractor?: string | null;
          created_at?: string;
          edited_by_user?: boolean | null;
          flags?: string[];
          id?: string;
          linked_event?: string | null;
          notes?: string | null;
          questions?: string[];
          source_shift?: string | null;
          status?: string;
          task?: string | null;
          time_end?: string | null;
          time_interval?: number | null;
          time_start?: string | null;
          timesheet_date?: string | null;
          total_time_worked?: string | null;
          type?: string | null;
          updated_at?: string;
        };
        Relationships: [];
      };
      trainings: {
        Row: {
          attachment: string | null;
          bubble_id: string;
          contractor: string;
          created_at: string;
          expiration_date: string | null;
          id: string;
          issue_date: string | null;
          state: string | null;
          told_on: string | null;
          type: string;
          verified: boolean;
        };
        Insert: {
          attachment?: string | null;
          bubble_id?: string;
          contractor: string;
          created_at?: string;
          expiration_date?: string | null;
          id?: string;
          issue_date?: string | null;
          state?: string | null;
          told_on?: string | null;
          type: string;
          verified?: boolean;
        };
        Update: {
          attachment?: string | null;
          bubble_id?: string;
          contractor?: string;
          created_at?: string;
          expiration_date?: string | null;
          id?: string;
          issue_date?: string | null;
          state?: string | null;
          told_on?: string | null;
          type?: string;
          verified?: boolean;
        };
        Relationships: [
          {
            foreignKeyName: 'trainings_contractor_fkey';
            columns: ['contractor'];
            isOneToOne: false;
            referencedRelation: 'users';
            referencedColumns: ['bubble_user_id'];
          },
        ];
      };
      travel_changes: {
        Row: { account: string; changed_at: string };
        Insert: { account: string; changed_at?: string };
        Update: { account?: string; changed_at?: string };
        Relationships: [];
      };
      travel_flight_segments: {
        Row: {
          airline: string | null;
          arrive_at: string | null;
          depart_at: string | null;
          direction: string | null;
          flight_number: string | null;
          from_airport_code: string | null;
          from_airport_tz: string | null;
          id: string;
          leg_order: number;
          to_airport_code: string | null;
          to_airport_tz: string | null;
          travel_request_id: string;
        };
        Insert: {
          airline?: string | null;
          arrive_at?: string | null;
          depart_at?: string | null;
          direction?: string | null;
          flight_number?: string | null;
          from_airport_code?: string | null;
          from_airport_tz?: string | null;
          id?: string;
          leg_order?: number;
          to_airport_code?: string | null;
          to_airport_tz?: string | null;
          travel_request_id: string;
        };
        Update: {
          airline?: string | null;
          arrive_at?: string | null;
          depart_at?: string | null;
          direction?: string | null;
          flight_number?: string | null;
          from_airport_code?: string | null;
          from_airport_tz?: string | null;
          id?: string;
          leg_order?: number;
          to_airport_code?: string | null;
          to_airport_tz?: string | null;
          travel_request_id?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'travel_flight_segments_travel_request_id_fkey';
            columns: ['travel_request_id'];
            isOneToOne: false;
            referencedRelation: 'travel_requests';
            referencedColumns: ['id'];
          },
        ];
      };
      travel_lodging_assignments: {
        Row: {
          created_at: string;
          id: string;
          lodging_id: string;
          spot_id: string | null;
          travel_request_id: string;
        };
        Insert: {
          created_at?: string;
          id?: string;
          lodging_id: string;
          spot_id?: string | null;
          travel_request_id: string;
        };
        Update: {
          created_at?: string;
          id?: string;
          lodging_id?: string;
          spot_id?: string | null;
          travel_request_id?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'travel_lodging_assignments_lodging_id_fkey';
            columns: ['lodging_id'];
            isOneToOne: false;
            referencedRelation: 'travel_lodgings';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'travel_lodging_assignments_spot_id_fkey';
            columns: ['spot_id'];
            isOneToOne: false;
            referencedRelation: 'travel_lodging_spots';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'travel_lodging_assignments_travel_request_id_fkey';
            columns: ['travel_request_id'];
            isOneToOne: false;
            referencedRelation: 'travel_requests';
            referencedColumns: ['id'];
          },
        ];
      };
      travel_lodging_spots: {
        Row: { id: string; label: string; lodging_id: string };
        Insert: { id?: string; label: string; lodging_id: string };
        Update: { id?: string; label?: string; lodging_id?: string };
        Relationships: [
          {
            foreignKeyName: 'travel_lodging_spots_lodging_id_fkey';
            columns: ['lodging_id'];
            isOneToOne: false;
            referencedRelation: 'travel_lodgings';
            referencedColumns: ['id'];
          },
        ];
      };
      travel_lodgings: {
        Row: {
          access_code: string | null;
          id: string;
          label: string | null;
          location: string | null;
          notes: string | null;
          type: string | null;
          wifi_password: string | null;
          wifi_ssid: string | null;
        };
        Insert: {
          access_code?: string | null;
          id?: string;
          label?: string | null;
          location?: string | null;
          notes?: string | null;
          type?: string | null;
          wifi_password?: string | null;
          wifi_ssid?: string | null;
        };
        Update: {
          access_code?: string | null;
          id?: string;
          label?: string | null;
          location?: string | null;
          notes?: string | null;
          type?: string | null;
          wifi_password?: string | null;
          wifi_ssid?: string | null;
        };
        Relationships: [];
      };
      travel_pickups: {
        Row: {
          direction: string;
          driver_name: string | null;
          driver_phone: string | null;
          driver_user_id: string | null;
          id: string;
          left_by: string | null;
          location: string | null;
          pickup_time: string | null;
          pickup_tz: string | null;
          travel_request_id: string;
        };
        Insert: {
          direction?: string;
          driver_name?: string | null;
          driver_phone?: string | null;
          driver_user_id?: string | null;
          id?: string;
          left_by?: string | null;
          location?: string | null;
          pickup_time?: string | null;
          pickup_tz?: string | null;
          travel_request_id: string;
        };
        Update: {
          direction?: string;
          driver_name?: string | null;
          driver_phone?: string | null;
          driver_user_id?: string | null;
          id?: string;
          left_by?: string | null;
          location?: string | null;
          pickup_time?: string | null;
          pickup_tz?: string | null;
          travel_request_id?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'travel_pickups_driver_user_id_fkey';
            columns: ['driver_user_id'];
            isOneToOne: false;
            referencedRelation: 'users';
            referencedColumns: ['auth_user_id'];
          },
          {
            foreignKeyName: 'travel_pickups_left_by_fkey';
            columns: ['left_by'];
            isOneToOne: false;
            referencedRelation: 'users';
            referencedColumns: ['auth_user_id'];
          },
          {
            foreignKeyName: 'travel_pickups_travel_request_id_fkey';
            columns: ['travel_request_id'];
            isOneToOne: false;
            referencedRelation: 'travel_requests';
            referencedColumns: ['id'];
          },
        ];
      };
      travel_rentals: {
        Row: {
          confirmation_code: string | null;
          created_at: string;
          id: string;
          pickup_at: string | null;
          pickup_location: string | null;
          rental_company: string | null;
          travel_request_id: string;
          vehicle: string | null;
        };
        Insert: {
          confirmation_code?: string | null;
          created_at?: string;
          id?: string;
          pickup_at?: string | null;
          pickup_location?: string | null;
          rental_company?: string | null;
          travel_request_id: string;
          vehicle?: string | null;
        };
        Update: {
          confirmation_code?: string | null;
          created_at?: string;
          id?: string;
          pickup_at?: string | null;
          pickup_location?: string | null;
          rental_company?: string | null;
          travel_request_id?: string;
          vehicle?: string | null;
        };
        Relationships: [
          {
            foreignKeyName: 'travel_rentals_travel_request_id_fkey';
            columns: ['travel_request_id'];
            isOneToOne: false;
            referencedRelation: 'travel_requests';
            referencedColumns: ['id'];
          },
        ];
      };
      travel_requests: {
        Row: {
          confirmation_code: string | null;
          created_at: string;
          departure_airport_code: string | null;
          departure_airport_name: string | null;
          departure_airport_tz: string | null;
          id: string;
          mode: string;
          needs_departure_confirmation: boolean;
          project_id: string | null;
          status: string;
          status_before_leaving: string | null;
          traveler_notes: string | null;
          traveler_outbound_earliest_at: string | null;
          traveler_return_earliest_at: string | null;
          user_id: string;
          window_end: string | null;
          window_start: string | null;
        };
        Insert: {
          confirmation_code?: string | null;
          created_at?: string;
          departure_airport_code?: string | null;
          departure_airport_name?: string | null;
          departure_airport_tz?: string | null;
          id?: string;
          mode?: string;
          needs_departure_confirmation?: boolean;
          project_id?: string | null;
          status?: string;
          status_before_leaving?: string | null;
          traveler_notes?: string | null;
          traveler_outbound_earliest_at?: string | null;
          traveler_return_earliest_at?: string | null;
          user_id: string;
          window_end?: string | null;
          window_start?: string | null;
        };
        Update: {
          confirmation_code?: string | null;
          created_at?: string;
          departure_airport_code?: string | null;
          departure_airport_name?: string | null;
          departure_airport_tz?: string | null;
          id?: string;
          mode?: string;
          needs_departure_confirmation?: boolean;
          project_id?: string | null;
          status?: string;
          status_before_leaving?: string | null;
          traveler_notes?: string | null;
          traveler_outbound_earliest_at?: string | null;
          traveler_return_earliest_at?: string | null;
          user_id?: string;
          window_end?: string | null;
          window_start?: string | null;
        };
        Relationships: [
          {
            foreignKeyName: 'travel_requests_project_id_fkey';
            columns: ['project_id'];
            isOneToOne: false;
            referencedRelation: 'projects';
            referencedColumns: ['id'];
          },
        ];
      };
      travel_rideshares: {
        Row: {
          created_at: string;
          id: string;
          pickup_at: string | null;
          pickup_location: string | null;
          service: string | null;
          travel_request_id: string;
        };
        Insert: {
          created_at?: string;
          id?: string;
          pickup_at?: string | null;
          pickup_location?: string | null;
          service?: string | null;
          travel_request_id: string;
        };
        Update: {
          created_at?: string;
          id?: string;
          pickup_at?: string | null;
          pickup_location?: string | null;
          service?: string | null;
          travel_request_id?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'travel_rideshares_travel_request_id_fkey';
            columns: ['travel_request_id'];
            isOneToOne: false;
            referencedRelation: 'travel_requests';
            referencedColumns: ['id'];
          },
        ];
      };
      treatment_types: {
        Row: {
          icon: string | null;
          id: string;
          is_active: boolean;
          key: string | null;
          level: string | null;
          name: string;
          notes_required: boolean;
          smart_expansion: string | null;
          sort_order: number;
        };
        Insert: {
          icon?: string | null;
          id?: string;
          is_active?: boolean;
          key?: string | null;
          level?: string | null;
          name: string;
          notes_required?: boolean;
          smart_expansion?: string | null;
          sort_order?: number;
        };
        Update: {
          icon?: string | null;
          id?: string;
          is_active?: boolean;
          key?: string | null;
          level?: string | null;
          name?: string;
          notes_required?: boolean;
          smart_expansion?: string | null;
          sort_order?: number;
        };
        Relationships: [];
      };
      uniform_shipments: {
        Row: {
          bubble_id: string;
          created_date: string | null;
          customer: string | null;
          delivered_by: string | null;
          delivered_date: string | null;
          delivery_method: string | null;
          fulfiller: string | null;
          fulfillment_date: string | null;
          id: string;
          items_contained: string[];
          parent_order: string;
          recipient_confirmed_id: string | null;
          scheduled_date: string | null;
          shift_event_name: string | null;
          shift_id: string | null;
          shift_time_zone: string | null;
          shift_venue_name: string | null;
          ship_cost: number | null;
          ship_method: string | null;
          ship_notes: string | null;
          ship_tracking: string | null;
          signature: string | null;
        };
        Insert: {
          bubble_id?: string;
          created_date?: string | null;
          customer?: string | null;
          delivered_by?: string | null;
          delivered_date?: string | null;
          delivery_method?: string | null;
          fulfiller?: string | null;
          fulfillment_date?: string | null;
          id?: string;
          items_contained?: string[];
          parent_order: string;
          recipient_confirmed_id?: string | null;
          scheduled_date?: string | null;
          shift_event_name?: string | null;
          shift_id?: string | null;
          shift_time_zone?: string | null;
          shift_venue_name?: string | null;
          ship_cost?: number | null;
          ship_method?: string | null;
          ship_notes?: string | null;
          ship_tracking?: string | null;
          signature?: string | null;
        };
        Update: {
          bubble_id?: string;
          created_date?: string | null;
          customer?: string | null;
          delivered_by?: string | null;
          delivered_date?: string | null;
          delivery_method?: string | null;
          fulfiller?: string | null;
          fulfillment_date?: string | null;
          id?: string;
          items_contained?: string[];
          parent_order?: string;
          recipient_confirmed_id?: string | null;
          scheduled_date?: string | null;
          shift_event_name?: string | null;
          shift_id?: string | null;
          shift_time_zone?: string | null;
          shift_venue_name?: string | null;
          ship_cost?: number | null;
          ship_method?: string | null;
          ship_notes?: string | null;
          ship_tracking?: string | null;
          signature?: string | null;
        };
        Relationships: [
          {
            foreignKeyName: 'uniform_shipments_fulfiller_fkey';
            columns: ['fulfiller'];
            isOneToOne: false;
            referencedRelation: 'users';
            referencedColumns: ['bubble_user_id'];
          },
          {
            foreignKeyName: 'uniform_shipments_parent_order_fkey';
            columns: ['parent_order'];
            isOneToOne: false;
            referencedRelation: 'orders';
            referencedColumns: ['bubble_id'];
          },
        ];
      };
      us_states: {
        Row: { abbreviation: string; bubble_id: string; metro: string[]; name: string; timezones: string[] };
        Insert: {
          abbreviation: string;
          bubble_id: string;
          metro: string[];
          name: string;
          timezones: string[];
        };
        Update: {
          abbreviation?: string;
          bubble_id?: string;
          metro?: string[];
          name?: string;
          timezones?: string[];
        };
        Relationships: [];
      };
      user_frequent_flyer: {
        Row: { airline: string; created_at: string; id: string; number: string; user_id: string };
        Insert: { airline: string; created_at?: string; id?: string; number: string; user_id: string };
        Update: { airline?: string; created_at?: string; id?: string; number?: string; user_id?: string };
        Relationships: [];
      };
      user_travel_profile: {
        Row: { known_traveler_number: string | null; updated_at: string; user_id: string };
        Insert: { known_traveler_number?: string | null; updated_at?: string; user_id: string };
        Update: { known_traveler_number?: string | null; updated_at?: string; user_id?: string };
        Relationships: [];
      };
      vehicle_maintenance_records: {
        Row: {
          category: string;
          created_at: string;
          document_path: string;
          expiry_date: string | null;
          id: string;
          issue_date: string | null;
          title: string;
          uploaded_by: string | null;
          vehicle_id: string;
        };
        Insert: {
          category: string;
          created_at?: string;
          document_path: string;
          expiry_date?: string | null;
          id?: string;
          issue_date?: string | null;
          title: string;
          uploaded_by?: string | null;
          vehicle_id: string;
        };
        Update: {
          category?: string;
          created_at?: string;
          document_path?: string;
          expiry_date?: string | null;
          id?: string;
          issue_date?: string | null;
          title?: string;
          uploaded_by?: string | null;
          vehicle_id?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'vehicle_maintenance_records_vehicle_id_fkey';
            columns: ['vehicle_id'];
            isOneToOne: false;
            referencedRelation: 'fleet_vehicles';
            referencedColumns: ['id'];
          },
        ];
      };
      venue_authorized_users: {
        Row: { created_at: string; user_id: string; venue_bubble_id: string };
        Insert: { created_at?: string; user_id: string; venue_bubble_id: string };
        Update: { created_at?: string; user_id?: string; venue_bubble_id?: string };
        Relationships: [
          {
            foreignKeyName: 'venue_authorized_users_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'chat_users';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'venue_authorized_users_venue_bubble_id_fkey';
            columns: ['venue_bubble_id'];
            isOneToOne: false;
            referencedRelation: 'venues';
            referencedColumns: ['bubble_id'];
          },
        ];
      };
      venue_event_counts: {
        Row: {
          event_count: number;
          last_seeded_at: string | null;
          state_abbr: string | null;
          venue_id: string;
          venue_name: string | null;
        };
        Insert: {
          event_count?: number;
          last_seeded_at?: string | null;
          state_abbr?: string | null;
          venue_id: string;
          venue_name?: string | null;
        };
        Update: {
          event_count?: number;
          last_seeded_at?: string | null;
          state_abbr?: string | null;
          venue_id?: string;
          venue_name?: string | null;
        };
        Relationships: [];
      };
      venue_facility_templates: {
        Row: { created_at: string; facility_name: string; id: string; level: string | null; venue: string };
        Insert: {
          created_at?: string;
          facility_name: string;
          id?: string;
          level?: string | null;
          venue: string;
        };
        Update: {
          created_at?: string;
          facility_name?: string;
          id?: string;
          level?: string | null;
          venue?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'venue_facility_templates_venue_fkey';
            columns: ['venue'];
            isOneToOne: false;
            referencedRelation: 'venues';
            referencedColumns: ['bubble_id'];
          },
        ];
      };
      venues: {
        Row: {
          active: boolean | null;
          address: string | null;
          bubble_id: string;
          city: string | null;
          created_by: string | null;
          created_date: string | null;
          division: string | null;
          full_address: string | null;
          id: string;
          is_restricted: boolean | null;
          main_poc_name: string | null;
          main_poc_phone: string | null;
          modified_date: string | null;
          name: string | null;
          notes: string | null;
          report_group: string[] | null;
          report_recipients: Json | null;
          state: string | null;
          street_address: string | null;
          sync_source: string | null;
          synced_at: string | null;
          time_zone: string | null;
          type: string | null;
          w3w: string | null;
          zip_code: string | null;
        };
        Insert: {
          active?: boolean | null;
          address?: string | null;
          bubble_id: string;
          city?: string | null;
          created_by?: string | null;
          created_date?: string | null;
          division?: string | null;
          full_address?: string | null;
          id?: string;
          is_restricted?: boolean | null;
          main_poc_name?: string | null;
          main_poc_phone?: string | null;
          modified_date?: string | null;
          name?: string | null;
          notes?: string | null;
          report_group?: string[] | null;
          report_recipients?: Json | null;
          state?: string | null;
          street_address?: string | null;
          sync_source?: string | null;
          synced_at?: string | null;
          time_zone?: string | null;
          type?: string | null;
          w3w?: string | null;
          zip_code?: string | null;
        };
        Update: {
          active?: boolean | null;
          address?: string | null;
          bubble_id?: string;
          city?: string | null;
          created_by?: string | null;
          created_date?: string | null;
          division?: string | null;
          full_address?: string | null;
          id?: string;
          is_restricted?: boolean | null;
          main_poc_name?: string | null;
          main_poc_phone?: string | null;
          modified_date?: string | null;
          name?: string | null;
          notes?: string | null;
          report_group?: string[] | null;
          report_recipients?: Json | null;
          state?: string | null;
          street_address?: string | null;
          sync_source?: string | null;
          synced_at?: string | null;
          time_zone?: string | null;
          type?: string | null;
          w3w?: string | null;
          zip_code?: string | null;
        };
        Relationships: [];
      };
    };
    Views: {
      activity_events_summary: {
        Row: {
          action: string | null;
          actor_bubble_user_id: string | null;
          actor_display_name: string | null;
          actor_email: string | null;
          actor_id: string | null;
          actor_type: string | null;
          client: string | null;
          correlation_keys: Json | null;
          entity_id: string | null;
          entity_type: string | null;
          has_payload: boolean | null;
          id: string | null;
          kind: string | null;
          occurred_at: string | null;
          parent_event_id: string | null;
          severity: string | null;
          summary: string | null;
          trace_id: string | null;
        };
        Relationships: [];
      };
      activity_events_top_level: {
        Row: {
          action: string | null;
          actor_bubble_user_id: string | null;
          actor_display_name: string | null;
          actor_email: string | null;
          actor_id: string | null;
          actor_type: string | null;
          client: string | null;
          correlation_keys: Json | null;
          entity_id: string | null;
          entity_type: string | null;
          has_payload: boolean | null;
          id: string | null;
          kind: string | null;
          occurred_at: string | null;
          parent_event_id: string | null;
          severity: string | null;
          summary: string | null;
          trace_id: string | null;
        };
        Relationships: [];
      };
      products: {
        Row: {
          available_colors: string[] | null;
          available_sizes: string[] | null;
          bubble_id: string | null;
          cost: number | null;
          created_at: string | null;
          description: string | null;
          has_size: boolean | null;
          id: string | null;
          image: string | null;
          inventory_qty: number | null;
          is_purchasable: boolean | null;
          item_number: string | null;
          name: string | null;
          price: number | null;
          status: string | null;
        };
        Relationships: [];
      };
      projects_view: {
        Row: {
          bubble_id: string | null;
          client_name: string | null;
          created_at: string | null;
          event_type: string | null;
          guest_count: number | null;
          id: string | null;
          include_hydration: boolean | null;
          include_lgbtq: boolean | null;
          payment_status: string | null;
          project_name: string | null;
          project_number: number | null;
          project_status: string | null;
          source_session_id: string | null;
          state_abbr: string | null;
          venue_address: string | null;
          venue_name: string | null;
        };
        Relationships: [];
      };
      users: {
        Row: {
          approved_roles: string[] | null;
          assigned_unit: string | null;
          auth_user_id: string | null;
          authorized_regions: string[] | null;
          authorized_states: string[] | null;
          avatar_url: string | null;
          beta_tester: boolean | null;
          bubble_created_date: string | null;
          bubble_modified_date: string | null;
          bubble_user_id: string | null;
          created_at: string | null;
          current_facility: string | null;
          current_shift: string | null;
          disabled: boolean | null;
          display_name: string | null;
          email: string | null;
          first_name: string | null;
          full_name: string | null;
          gender: string | null;
          google_email: string | null;
          google_linked: boolean | null;
          home_address: string | null;
          home_division: string | null;
          home_state_id: string | null;
          id: string | null;
          last_action: string | null;
          last_active_at: string | null;
          last_name: string | null;
          level_display: string | null;
          navigation_mode: string | null;
          notification_prefs: Json | null;
          nudge_check_in: boolean | null;
          nudge_check_out: boolean | null;
          p_audit_review: boolean | null;
          p_audit_review_payload: boolean | null;
          p_can_give_admin: boolean | null;
          p_chart_auditing: boolean | null;
          p_charting: boolean | null;
          p_dispatch_console: boolean | null;
          p_event_ops: boolean | null;
          p_expense_reporting: boolean | null;
          p_expense_review: boolean | null;
          p_field_terminal: boolean | null;
          p_fleet: boolean | null;
          p_full_hub: boolean | null;
          p_hydration: boolean | null;
          p_manage_users: boolean | null;
          p_messaging_standard: boolean | null;
          p_payroll: boolean | null;
          p_planning: boolean | null;
          p_project_hub_access: boolean | null;
          p_recruitment: boolean | null;
          p_scheduling: boolean | null;
          p_tech_support: boolean | null;
          p_time_review: boolean | null;
          p_time_tracking: boolean | null;
          p_travel_coordination: boolean | null;
          p_uniform_mgmt: boolean | null;
          phone: string | null;
          phone_e164: string | null;
          photo: string | null;
          primary_role: string | null;
          pronouns: string | null;
          role: string | null;
          shift_history: Json | null;
          sign_in_email: string | null;
          sign_in_follows: boolean | null;
          sms_enabled: boolean | null;
          supabase_auth_migrated: boolean | null;
          travel_mode: string | null;
          updated_at: string | null;
          user_level: number | null;
          vaccination_status: string | null;
          venue_favorites: Json | null;
        };
        Relationships: [];
      };
      whole_shifts: {
        Row: {
          assigned_facility: string | null;
          assigned_unit: string | null;
          bubble_id: string | null;
          city: string | null;
          clock_in: string | null;
          clock_out: string | null;
          confirmation: string | null;
          confirmation_window_hours: number | null;
          division_visibility: string[] | null;
          enroute: string | null;
          event: string | null;
          event_instructions: string | null;
          event_name: string | null;
          event_notes: string | null;
          event_poc_name: string | null;
          event_poc_phone: string | null;
          facility_name: string | null;
          full_address: string | null;
          id: string | null;
          last_extended_at: string | null;
          main_poc_name: string | null;
          main_poc_phone: string | null;
          provider: string | null;
          requires_wrap_up: boolean | null;
          shift_end_date: string | null;
          shift_notes: string | null;
          shift_start_date: string | null;
          state: string | null;
          state_visibility: string[] | null;
          status: string | null;
          street_address: string | null;
          tech_bag_required: boolean | null;
          time_zone: string | null;
          timesheet_id: string | null;
          trade_requested: boolean | null;
          type: string | null;
          unit_name: string | null;
          venue: string | null;
          venue_name: string | null;
          venue_notes: string | null;
          wrap_up_completed: boolean | null;
          wrap_up_notes: string | null;
          wrap_up_released_by: string | null;
          wrap_up_submitted_at: string | null;
          zip_code: string | null;
        };
        Relationships: [];
      };
    };
    Functions: {
      acknowledge_uniform_orders: {
        Args: { p_ids: string[] };
        Returns: undefined;
      };
      add_app_notifications: {
        Args: {
          p_recipient_ids: string[];
          p_category: string;
          p_title: string;
          p_body: string;
          p_data: Json;
        };
        Returns: string[];
      };
      add_candidate_note: {
        Args: { p_candidate_id: string; p_text: string; p_created_by_user_id?: string; p_id?: string };
        Returns: undefined;
      };
      add_channel_members: {
        Args: { p_thread_id: string; p_member_ids: string[] };
        Returns: undefined;
      };
      add_chart_thread_member: {
        Args: { p_chart_id: string; p_user_id: string };
        Returns: undefined;
      };
      admin_search_users: {
        Args: { p_filters?: Json; p_cursor?: number; p_limit?: number };
        Returns: {
          id: string;
          bubble_user_id: string;
          first_name: string;
          last_name: string;
          full_name: string;
          email: string;
          phone: string;
          phone_e164: string;
          primary_role: string;
          role: string;
          level_display: string;
          user_level: number;
          home_division: string;
          home_state_id: string;
          avatar_url: string;
          disabled: boolean;
          current_shift: string;
          current_facility: string;
          bubble_created_date: string;
          created_at: string;
          last_active_at: string;
          has_unverified_training: boolean;
          total_count: number;
        }[];
      };
      admin_update_user: {
        Args: { p_target_bubble_id: string; p_updates: Json };
        Returns: undefined;
      };
      admin_user_stats: {
        Args: never;
        Returns: {
          total: number;
          active_now: number;
          scheduled_today: number;
          checked_in: number;
          needs_attention: number;
        }[];
      };
      answer_guardian_request: {
        Args: {
          p_token: string;
          p_guardian_name: string;
          p_relationship: string;
          p_treatment: boolean;
          p_transport: boolean;
          p_custody_contact: string;
          p_signature_data: string;
          p_id_attachment_url?: string;
        };
        Returns: boolean;
      };
      append_protocol_event: {
        Args: { p_session_id: string; p_event: Json };
        Returns: undefined;
      };
      append_treatment_note: {
        Args: { p_chart_id: string; p_text: string; p_treatment_id?: string };
        Returns: undefined;
      };
      approve_shift_trade_request_tx: {
        Args: { p_request_bubble_id: string; p_actor_bubble_user_id?: string; p_notes?: string };
        Returns: Json;
      };
      archive_thread_global: {
        Args: { p_thread_id: string; p_user_id: string };
        Returns: undefined;
      };
      ask_for_chart_deletion: {
        Args: { p_chart_id: string };
        Returns: string[];
      };
      assign_pending_to_channel: {
        Args: {
          p_log_id?: string;
          p_channel_tag?: string;
          p_from_number?: string;
          p_source_channel?: string;
        };
        Returns: number;
      };
      assign_shift_group_users_tx: {
        Args: {
          p_pool_shift_bubble_ids: string[];
          p_user_bubble_ids: string[];
          p_actor_bubble_user_id?: string;
        };
        Returns: Json;
      };
      auto_join_visible_channels: {
        Args: { p_user_id: string };
        Returns: undefined;
      };
      begin_google_link: {
        Args: never;
        Returns: string;
      };
      build_bid_assigned_notifications: {
        Args: { p_shift_bubble_ids: string[]; p_user_bubble_ids: string[] };
        Returns: Json;
      };
      cancel_availability_request: {
        Args: { p_request_id: string; p_actor_id?: string };
        Returns: boolean;
      };
      change_uniform_item: {
        Args: { p_id: string; p_change: string; p_value?: string };
        Returns: undefined;
      };
      claim_hviv_appointment: {
        Args: { p_id: string };
        Returns: undefined;
      };
      clear_availability_block: {
        Args: { p_block_id: string };
        Returns: boolean;
      };
      clear_shift_response: {
        Args: { p_shift_ids: string[] };
        Returns: number;
      };
      clock_time: {
        Args: { moment: string; zone: string; with_zone?: boolean };
        Returns: string;
      };
      complete_interview: {
        Args: { p_interview_id: string; p_outcome: string; p_notes?: string; p_actor_id?: string };
        Returns: undefined;
      };
      confirm_uniform_handoff: {
        Args: { p_shipment_id: string; p_method: string; p_recipient?: string };
        Returns: undefined;
      };
      count_open_event_charts: {
        Args: { p_event: string };
        Returns: number;
      };
      create_activity_notification: {
        Args: {
          p_recipient_ids: string[];
          p_category: string;
          p_title: string;
          p_body: string;
          p_data?: Json;
        };
        Returns: undefined;
      };
      create_channel: {
        Args: {
          p_name: string;
          p_description?: string;
          p_visibility_type?: string;
          p_visible_regions?: string[];
          p_visible_venues?: string[];
          p_member_ids?: string[];
          p_division_visibility?: string[];
          p_thread_id?: string;
        };
        Returns: string;
      };
      create_chart_thread_with_first_message: {
        Args: {
          p_chart_id: string;
          p_member_ids: string[];
          p_sender_id: string;
          p_text: string;
          p_thread_name: string;
          p_message_id?: string;
        };
        Returns: { thread_id: string; message_id: string }[];
      };
      create_connection: {
        Args: { p_other_user_id: string; p_method: string };
        Returns: undefined;
      };
      create_event_with_shifts: {
        Args: { p_event: Json; p_shifts?: Json };
        Returns: Json;
      };
      create_fast_track_chart: {
        Args: { p_id: string; p_chart: Json; p_treatments?: Json };
        Returns: string;
      };
      create_flagdown_incident_mdt: {
        Args: {
          p_event_id: string;
          p_unit_bubble_id: string;
          p_arrival_mode: string;
          p_latitude: number;
          p_longitude: number;
          p_user_id: string;
          p_user_initials: string;
          p_facility_bubble_id?: string;
          p_additional_crew?: string[];
          p_location_description?: string;
          p_location_ai_source?: string;
          p_location_ai_confidence?: number;
        };
        Returns: {
          bubble_id: string | null;
          call_type: string | null;
          call_type_label: string | null;
          created_at: string;
          created_by: string | null;
          created_by_initials: string | null;
          created_by_name: string | null;
          destination_facility: string | null;
          details: string | null;
          disposition: string | null;
          event_id: string | null;
          id: string;
          incident_num: number | null;
          involved_units: string[];
          is_attended: boolean;
          location: string | null;
          location_ai_confidence: number | null;
          location_ai_source: string | null;
          location_edited: boolean;
          location_id: string | null;
          location_lat: number | null;
          location_lng: number | null;
          priority: number | null;
          source: string | null;
          status: string;
          updated_at: string;
        };
      };
      create_thread: {
        Args: {
          p_type: string;
          p_name: string;
          p_event_id?: string;
          p_channel_type?: string;
          p_member_ids?: string[];
          p_thread_id?: string;
        };
        Returns: string;
      };
      decline_shift_group: {
        Args: { p_shift_ids: string[]; p_state?: string };
        Returns: number;
      };
      decline_shift_group_user_tx: {
        Args: {
          p_pool_shift_bubble_ids: string[];
          p_user_bubble_id: string;
          p_actor_bubble_user_id?: string;
          p_notes?: string;
        };
        Returns: Json;
      };
      delete_old_care_team_chats: {
        Args: never;
        Returns: number;
      };
      delete_thread_permanent: {
        Args: { p_thread_id: string; p_user_id: string };
        Returns: undefined;
      };
      edit_own_post: {
        Args: {
          p_post_id: string;
          p_caption: string;
          p_event_id: string;
          p_location_name: string;
          p_location_lat: number;
          p_location_lng: number;
          p_caption_changed: boolean;
        };
        Returns: undefined;
      };
      end_google_link: {
        Args: never;
        Returns: undefined;
      };
      ensure_default_task_list: {
        Args: never;
        Returns: string;
      };
      event_zone: {
        Args: { event_key: string };
        Returns: string;
      };
      expire_guardian_requests: {
        Args: never;
        Returns: undefined;
      };
      express_interest_group: {
        Args: { p_shift_ids: string[] };
        Returns: number;
      };
      feed_page: {
        Args: { p_list: string; p_limit?: number; p_created_at?: string; p_id?: string };
        Returns: {
          id: string;
          author_id: string;
          author_name: string;
          author_role: string;
          author_avatar: string;
          image_url: string;
          caption: string;
          status: string;
          rejection_reason: string;
          visibility: string;
          event_id: string;
          event_name: string;
          location_name: string;
          location_lat: number;
          location_lng: number;
          revision: number;
          created_at: string;
          like_count: number;
          comment_count: number;
          is_liked: boolean;
          reports: Json;
        }[];
      };
      feed_review_count: {
        Args: never;
        Returns: number;
      };
      file_project_request: {
        Args: { p_id: string; p_request: Json; p_project_number?: number };
        Returns: string;
      };
      find_chart_guardian_thread: {
        Args: { p_chart_id: string };
        Returns: string;
      };
      find_chart_thread: {
        Args: { p_chart_id: string };
        Returns: string;
      };
      find_charts: {
        Args: {
          p_name?: string;
          p_slug?: string;
          p_dob?: string;
          p_from?: string;
          p_to?: string;
          p_event_name?: string;
          p_limit?: number;
          p_offset?: number;
        };
        Returns: {
          id: string;
          bubble_id: string;
          slug: string;
          patient_name: string;
          patient_age: number;
          patient_sex: string;
          chief_complaint: string;
          event_name: string;
          intake_time: string;
        }[];
      };
      find_or_create_dm: {
        Args: { p_other_user_id: string };
        Returns: { thread_id: string; is_new: boolean }[];
      };
      get_active_sod_events: {
        Args: never;
        Returns: {
          bubble_id: string;
          event_name: string;
          start_date: string;
          end_date: string;
          time_zone: string;
          venue_name: string;
        }[];
      };
      get_all_state_statuses: {
        Args: { p_from: string; p_to: string };
        Returns: { date: string; state_abbr: string; status: string }[];
      };
      get_channel_details: {
        Args: { p_thread_id: string };
        Returns: {
          id: string;
          name: string;
          description: string;
          type: string;
          visibility_type: string;
          visible_regions: string[];
          visible_venues: string[];
          division_visibility: string[];
          created_by: string;
          created_at: string;
          icon: string;
          is_archived: boolean;
          member_id: string;
          member_display_name: string;
          member_avatar_url: string;
          member_role: string;
          member_joined_at: string;
          member_user_role: string;
          member_home_state_id: string;
        }[];
      };
      get_chart_counts_of_events: {
        Args: { p_event_ids: string[] };
        Returns: { event_id: string; tpc: number; cip: number; htx: number }[];
      };
      get_event_cards: {
        Args: { p_event_id: string };
        Returns: Json[];
      };
      get_event_chart_counts: {
        Args: { p_event_id: string };
        Returns: { tpc: number; cip: number; ptx: number; htx: number }[];
      };
      get_event_crew_roster: {
        Args: { p_event_id: string };
        Returns: {
          provider_id: string;
          full_name: string;
          primary_role: string;
          assigned_unit: string;
          unit_id_searchable: string;
          checked_in: boolean;
          avatar_url: string;
          clock_in: string;
        }[];
      };
      get_event_providers: {
        Args: { p_event_id: string };
        Returns: { bubble_user_id: string; supabase_uuid: string; full_name: string; primary_role: string }[];
      };
      get_event_unit_tours: {
        Args: { p_event_id: string };
        Returns: {
          unit_bubble_id: string;
          unit_id_searchable: string;
          unit_type: string;
          unit_status: string;
          tour_start: string;
          tour_end: string;
          crew: Json;
        }[];
      };
      get_frequent_complaints: {
        Args: { p_patient_type: string; p_limit?: number };
        Returns: { complaint: string }[];
      };
      get_hospital_transports: {
        Args: { p_event_id: string };
        Returns: {
          id: string;
          patient_name: string;
          patient_age: number;
          patient_sex: string;
          patient_dob: string;
          chief_complaint: string;
          incident_num: number;
          transport_level: string;
          agency: string;
          unit: string;
          destination: string;
          hospital: string;
          disposition_at: string;
          discharge_time: string;
          on_care_team: boolean;
        }[];
      };
      get_hviv_appointments: {
        Args: { p_id?: string };
        Returns: {
          id: string;
          status: string;
          date: string;
          time: number;
          type: string;
          location_name: string;
          concierge_room: string;
          notes: string;
          payment_status: string;
          payment_amount: number;
          gratuity: number;
          assigned_provider: string;
          customer: Json;
          line_items: Json;
        }[];
      };
      get_missed_timesheet_passes: {
        Args: never;
        Returns: Json;
      };
      get_my_assigned_pickups: {
        Args: never;
        Returns: {
          id: string;
          travel_request_id: string;
          direction: string;
          traveler_name: string;
          traveler_phone: string;
          pickup_time: string;
          pickup_tz: string;
          location: string;
        }[];
      };
      get_my_equipment: {
        Args: { p_event_id: string };
        Returns: string;
      };
      get_my_open_charts: {
        Args: never;
        Returns: {
          id: string;
          patient_name: string;
          patient_age: number;
          patient_sex: string;
          chief_complaint: string;
          triage_level: string;
          intake_time: string;
          revision_requested: boolean;
          on_care_team: boolean;
          event_id: string;
          event_name: string;
          event_start: string;
          venue_name: string;
        }[];
      };
      get_my_unfinished_hours: {
        Args: never;
        Returns: {
          timesheet_id: string;
          shift_id: string;
          was_closed_by_system: boolean;
          check_in_time: string;
          scheduled_end: string;
          event_name: string;
          time_zone: string;
        }[];
      };
      get_my_uniform_handoffs: {
        Args: never;
        Returns: {
          shipment_id: string;
          scheduled_date: string;
          time_zone: string;
          order_bubble_id: string;
          event_name: string;
          venue_name: string;
        }[];
      };
      get_ops_staff: {
        Args: never;
        Returns: { id: string; display_name: string; avatar_url: string; bubble_user_id: string }[];
      };
      get_pinned_messages: {
        Args: { p_thread_id: string };
        Returns: {
          pin_id: string;
          message_id: string;
          message_text: string;
          sender_name: string;
          pinned_by_name: string;
          pinned_at: string;
          message_created_at: string;
        }[];
      };
      get_recent_complaints: {
        Args: { p_user_id: string; p_limit?: number };
        Returns: { complaint: string }[];
      };
      get_recipient_shifts: {
        Args: { p_recipient: string };
        Returns: {
          shift_id: string;
          shift_start: string;
          shift_end: string;
          event_name: string;
          venue_name: string;
          time_zone: string;
        }[];
      };
      get_shift_request_recipient_bubble_ids: {
        Args: { p_shift_bubble_id: string };
        Returns: string[];
      };
      get_sms_channel_summary: {
        Args: { p_user_id?: string };
        Returns: {
          channel_tag: string;
          unread_count: number;
          last_message_at: string;
          last_message_preview: string;
        }[];
      };
      get_sms_conversations: {
        Args: {
          p_channel_tag: string;
          p_filter?: string;
          p_search?: string;
          p_before?: string;
          p_limit?: number;
        };
        Returns: {
          phone_number: string;
          last_message: string;
          last_message_at: string;
          direction: string;
          message_count: number;
          has_unreplied: boolean;
          unread_count: number;
          last_message_has_media: boolean;
          resolved_at: string;
          snoozed_until: string;
          contact: Json;
        }[];
      };
      get_thread_member_profiles: {
        Args: { p_thread_id: string; p_user_ids: string[] };
        Returns: {
          id: string;
          display_name: string;
          avatar_url: string;
          role: string;
          last_seen_at: string;
        }[];
      };
      get_treatments_needing_notes: {
        Args: never;
        Returns: { chart_id: string; treatment_id: string; treatment_type: string; patient_name: string }[];
      };
      get_uniform_orders: {
        Args: {
          p_section?: string;
          p_search?: string;
          p_limit?: number;
          p_id?: string;
          p_created?: string;
          p_scheduled?: string;
        };
        Returns: {
          id: string;
          bubble_id: string;
          order_id: number;
          status: string;
          order_total: number;
          notes: string;
          created_date: string;
          customer_name: string;
          home_state_id: string;
          line_count: number;
          scheduled_date: string;
          shift_event_name: string;
          shift_venue_name: string;
          shift_time_zone: string;
          not_refunded: number;
        }[];
      };
      get_uniform_pipeline: {
        Args: never;
        Returns: { section: string; orders: number }[];
      };
      get_unread_counts: {
        Args: never;
        Returns: { thread_id: string; chart_id: string; unread: number; deleted: number }[];
      };
      get_unresolved_sms_count: {
        Args: { p_channel_tag?: string };
        Returns: { channel_tag: string; unresolved_count: number; snoozed_count: number }[];
      };
      guardian_link_token: {
        Args: { p_request_id: string };
        Returns: string;
      };
      guardian_request: {
        Args: { p_token: string };
        Returns: {
          id: string;
          patient_name: string;
          event_name: string;
          guardian_name: string;
          guardian_relationship: string;
          expires_at: string;
        }[];
      };
      has_arrived: {
        Args: { id: string };
        Returns: boolean;
      };
      increment_venue_event_count: {
        Args: { p_venue_id: string; p_venue_name: string; p_state_abbr?: string };
        Returns: undefined;
      };
      join_care_team: {
        Args: { p_chart_id: string; p_bubble_user_id: string };
        Returns: undefined;
      };
      log_travel_profile_view: {
        Args: { p_user_id: string };
        Returns: undefined;
      };
      mark_unavailable_for_shifts: {
        Args: { p_shift_ids: string[] };
        Returns: number;
      };
      move_ops_task: {
        Args: { p_task_id: string; p_after_id?: string; p_before_id?: string };
        Returns: undefined;
      };
      move_single_sms_message: {
        Args: { p_log_ids: string[]; p_channel_tag: string };
        Returns: number;
      };
      my_shift_responses: {
        Args: { p_lim?: number };
        Returns: {
          id: string;
          shift_id: string;
          shift_bubble_id: string;
          state: string;
          reason: string;
          created_at: string;
          updated_at: string;
          event: string;
          event_name: string;
          venue_name: string;
          shift_start_date: string;
          shift_end_date: string;
          time_zone: string;
          shift_status: string;
          filled_by_me: boolean;
          admin_outcome: string;
          admin_outcome_at: string;
          pool_shift_ids: string[];
          pool_size: number;
        }[];
      };
      next_incident_num: {
        Args: { p_event_id: string };
        Returns: number;
      };
      next_project_number: {
        Args: never;
        Returns: number;
      };
      next_unknown_pseudonym: {
        Args: { p_event_id: string; p_descriptor: string };
        Returns: string;
      };
      old_care_team_files: {
        Args: never;
        Returns: string[];
      };
      open_shifts_for_user: {
        Args: { p_lim?: number; p_after_start_date?: string; p_after_group_key?: string };
        Returns: {
          group_key: string;
          representative_id: string;
          representative_bubble_id: string;
          pool_shift_ids: string[];
          openings_total: number;
          interested_count: number;
          event: string;
          event_name: string;
          facility_name: string;
          venue_name: string;
          venue_address: string;
          venue_state: string;
          event_time_zone: string;
          type: string;
          shift_start_date: string;
          shift_end_date: string;
          type_requirements: string[];
          location_hint: string;
          notes: string;
          tech_bag_required: boolean;
          unit_identifier: string;
        }[];
      };
      order_support_items: {
        Args: { p_ids: string[] };
        Returns: undefined;
      };
      pending_approval_count: {
        Args: { p_only_bids?: boolean };
        Returns: number;
      };
      pending_approval_groups: {
        Args: {
          p_shift?: string;
          p_event?: string;
          p_after_start?: string;
          p_after_key?: string;
          p_limit?: number;
        };
        Returns: {
          group_key: string;
          representative_id: string;
          pool_shift_ids: string[];
          pool_shift_bubble_ids: string[];
          openings_total: number;
          assigned_count: number;
          openings_remaining: number;
          event: string;
          event_name: string;
          venue_name: string;
          venue_state: string;
          time_zone: string;
          shift_start_date: string;
          shift_end_date: string;
          type: string;
          facility_name: string;
          unit_identifier: string;
          location_hint: string;
          notes: string;
          tech_bag_required: boolean;
          interested_bidders: Json;
          declined_users: Json;
          assigned_users: Json;
        }[];
      };
      pin_message: {
        Args: { p_thread_id: string; p_message_id: string };
        Returns: undefined;
      };
      project_hub: {
        Args: {
          p_search?: string;
          p_status?: string;
          p_limit?: number;
          p_created_at?: string;
          p_id?: string;
        };
        Returns: {
          id: string;
          project_number: number;
          project_name: string;
          client_name: string;
          state_abbr: string;
          venue_name: string;
          event_type: string;
          project_status: string;
          payment_status: string;
          created_at: string;
          starts: string;
          ends: string;
          counts: Json;
        }[];
      };
      qa_resubmit_chart: {
        Args: { p_chart_id: string; p_provider_profile_id: string; p_caller_auth_uid: string };
        Returns: undefined;
      };
      reaffirm_interest_group: {
        Args: { p_shift_ids: string[] };
        Returns: number;
      };
      reaffirmation_pending_for_me: {
        Args: never;
        Returns: {
          shift_id: string;
          shift_bubble_id: string;
          event_name: string;
          venue_name: string;
          time_zone: string;
          old_start: string;
          old_end: string;
          new_start: string;
          new_end: string;
          reaffirm_required_at: string;
        }[];
      };
      receive_patient: {
        Args: {
          p_chart_ref: string;
          p_mrn: string;
          p_incident_id?: string;
          p_facility_name?: string;
          p_taken_at?: string;
        };
        Returns: string;
      };
      record_client_usage: {
        Args: {
          p_rest_bytes: number;
          p_storage_bytes: number;
          p_functions_bytes: number;
          p_other_bytes: number;
          p_request_count: number;
          p_gps_sessions: Json;
          p_app_version: string;
          p_platform: string;
        };
        Returns: undefined;
      };
      record_my_client_info: {
        Args: {
          p_install_id: string;
          p_platform: string;
          p_device_brand: string;
          p_device_model: string;
          p_os_name: string;
          p_os_version: string;
          p_app_version: string;
          p_native_build_version: string;
          p_runtime_version: string;
          p_update_channel: string;
          p_update_id: string;
          p_update_created_at: string;
          p_is_embedded_launch: boolean;
        };
        Returns: undefined;
      };
      recruitment_campaign_analytics: {
        Args: { p_campaign_id?: string };
        Returns: {
          campaign_id: string;
          title: string;
          status: string;
          state_abbreviation: string;
          clicks: number;
          total_candidates: number;
          by_status: Json;
          interviews_count: number;
          onboarded_count: number;
          conversion_pct: number;
          first_application_at: string;
          last_application_at: string;
        }[];
      };
      recruitment_campaign_candidates: {
        Args: { p_campaign_id: string; p_limit?: number; p_offset?: number };
        Returns: Json;
      };
      recruitment_candidate_file: {
        Args: { p_candidate_id: string };
        Returns: Json;
      };
      recruitment_duplicate_emails: {
        Args: never;
        Returns: string[];
      };
      recruitment_duplicate_groups: {
        Args: { p_limit?: number; p_offset?: number; p_search?: string };
        Returns: Json;
      };
      recruitment_filter_options: {
        Args: never;
        Returns: Json;
      };
      recruitment_interviews: {
        Args: { p_limit?: number };
        Returns: {
          id: string;
          candidate_id: string;
          google_meet_url: string;
          start_time: string;
          end_time: string;
          full_name: string;
          applied_position: string;
          email: string;
          phone: string;
          interviewer: string;
        }[];
      };
      recruitment_pipeline_stats: {
        Args: never;
        Returns: Json;
      };
      refresh_all_event_unit_crew: {
        Args: { p_event_id: string };
        Returns: undefined;
      };
      refresh_unit_crew_data: {
        Args: { p_unit_bubble_id: string };
        Returns: undefined;
      };
      reject_shift_trade_request_tx: {
        Args: { p_request_bubble_id: string; p_notes?: string };
        Returns: Json;
      };
      release_push_token: {
        Args: { p_expo_push_token: string; p_user_id?: string };
        Returns: undefined;
      };
      remove_channel_member: {
        Args: { p_thread_id: string; p_user_id: string };
        Returns: undefined;
      };
      resolve_event_poc_contacts: {
        Args: { p_bubble_ids: string[] };
        Returns: {
          bubble_user_id: string;
          full_name: string;
          first_name: string;
          last_name: string;
          phone: string;
        }[];
      };
      resolve_or_create_shift_timesheet: {
        Args: { p_shift_bubble_id: string };
        Returns: string;
      };
      return_crew_equipment: {
        Args: {
          p_request_id: string;
          p_turnout_id: string;
          p_items: string[];
          p_witness_id?: string;
          p_witness_signature?: string;
        };
        Returns: undefined;
      };
      rpc_shift_activity_log: {
        Args: { p_shift_bubble_id: string; p_limit?: number };
        Returns: {
          source: string;
          action: string;
          details: Json;
          summary: string;
          at: string;
          actor_display_name: string;
          actor_role: string;
        }[];
      };
      rpc_shift_delete_with_audit: {
        Args: { p_id: string; p_client?: string };
        Returns: Json;
      };
      rpc_shift_update_with_audit: {
        Args: { p_id: string; p_changes: Json; p_trace_id?: string; p_client?: string };
        Returns: Json;
      };
      rpc_user_update_audit_flags: {
        Args: {
          p_user_id: string;
          p_audit_review?: boolean;
          p_audit_review_payload?: boolean;
          p_tech_support?: boolean;
        };
        Returns: Json;
      };
      save_chart_text: {
        Args: { p_chart_id: string; p_column: string; p_before: string; p_text: string };
        Returns: string;
      };
      save_crew_turnout: {
        Args: {
          p_request_id: string;
          p_event_id: string;
          p_provider_id: string;
          p_changes: Json;
          p_witness_id?: string;
          p_witness_signature?: string;
        };
        Returns: undefined;
      };
      save_hviv_notes: {
        Args: { p_id: string; p_text: string; p_before: string };
        Returns: string;
      };
      save_my_travel_profile: {
        Args: { p_ktn?: string; p_frequent_flyer?: Json };
        Returns: undefined;
      };
      scheduling_events: {
        Args: {
          p_from?: string;
          p_to?: string;
          p_upcoming?: boolean;
          p_search?: string;
          p_venue?: string;
          p_order?: string;
          p_limit?: number;
        };
        Returns: {
          event_id: string;
          event_name: string;
          start_date: string;
          end_date: string;
          status: string;
          project_label: string;
          venue_id: string;
          venue_name: string;
          venue_city: string;
          time_zone: string;
          total_shifts: number;
          filled_shifts: number;
          confirmed_shifts: number;
          unpublished_shifts: number;
          earliest_shift_start: string;
          latest_shift_end: string;
          shift_date_count: number;
          pending_request_count: number;
          pending_trade_count: number;
        }[];
      };
      scheduling_shifts: {
        Args: {
          p_event?: string;
          p_status?: string;
          p_overlap_start?: string;
          p_overlap_end?: string;
          p_from?: string;
          p_to?: string;
          p_shift?: string;
          p_skip?: number;
        };
        Returns: {
          shift_id: string;
          event_id: string;
          event_name: string;
          project_label: string;
          venue_id: string;
          venue_name: string;
          venue_address: Json;
          time_zone: string;
          facility_name: string;
          type: string;
          status: string;
          provider: string;
          shift_start_date: string;
          shift_end_date: string;
          confirmation: string;
          enroute: string;
          enroute_eta: string;
          clock_in: string;
          clock_out: string;
          shift_notes: string;
          tech_bag_required: boolean;
          interested: number;
          trades: number;
          is_forsaken: boolean;
        }[];
      };
      search_chat_users: {
        Args: { p_query?: string; p_limit?: number; p_min_level?: number };
        Returns: {
          id: string;
          bubble_user_id: string;
          display_name: string;
          avatar_url: string;
          user_level: number;
        }[];
      };
      seed_tent_ghost_units: {
        Args: { p_event_bubble_id: string };
        Returns: number;
      };
      set_theme_mode: {
        Args: { p_mode: string };
        Returns: undefined;
      };
      shift_extend_tx: {
        Args: {
          p_shift_bubble_id: string;
          p_lat: number;
          p_lng: number;
          p_location_accuracy_m?: number;
          p_location_source?: string;
        };
        Returns: undefined;
      };
      shift_interest_count: {
        Args: { p_shift_id: string };
        Returns: number;
      };
      shift_nudge_close: {
        Args: { p_shift_bubble_id: string; p_clock_out_time: string };
        Returns: undefined;
      };
      shift_responses_for_shift: {
        Args: { p_shift_id: string };
        Returns: {
          interest_id: string;
          user_id: string;
          user_bubble_id: string;
          user_name: string;
          primary_role: string;
          state: string;
          admin_outcome: string;
          responded_at: string;
          is_assigned: boolean;
        }[];
      };
      shift_team_for_shift: {
        Args: { p_shift_bubble_id: string };
        Returns: {
          provider_bubble_id: string;
          full_name: string;
          avatar_url: string;
          role: string;
          shift_type: string;
          shift_start_date: string;
          shift_end_date: string;
          clock_in: string;
          clock_out: string;
        }[];
      };
      ship_uniform_items: {
        Args: {
          p_id: string;
          p_order: string;
          p_items: string[];
          p_method: string;
          p_tracking?: string;
          p_cost?: number;
          p_shift_id?: string;
        };
        Returns: undefined;
      };
      sign_my_bol: {
        Args: { p_bol_id: string; p_signature: string };
        Returns: boolean;
      };
      similar_open_shifts: {
        Args: { p_source_shift_id: string; p_lim?: number };
        Returns: {
          id: string;
          bubble_id: string;
          event: string;
          type: string;
          shift_start_date: string;
          shift_end_date: string;
          interested_count: number;
        }[];
      };
      state_time_zone: {
        Args: { state: string };
        Returns: string;
      };
      submit_aar_response: {
        Args: { p_participant_id: string; p_campaign_id: string; p_answers: Json };
        Returns: undefined;
      };
      submit_missed_timesheet: {
        Args: { p_category: string; p_time_start: string; p_time_end: string; p_explanation: string };
        Returns: Json;
      };
      submit_my_training: {
        Args: { p_payload: Json };
        Returns: string;
      };
      submit_travel_preferences: {
        Args: {
          p_request_id: string;
          p_departure_airport_code?: string;
          p_departure_airport_name?: string;
          p_departure_airport_tz?: string;
          p_outbound_earliest_at?: string;
          p_return_earliest_at?: string;
          p_notes?: string;
        };
        Returns: undefined;
      };
      sync_event_chat_members: {
        Args: { p_event_id: string };
        Returns: { synced_threads: number; members_added: number; members_removed: number }[];
      };
      timesheet_create_for_user: {
        Args: {
          p_contractor_user_id: string;
          p_type: string;
          p_task: string;
          p_time_start: string;
          p_time_end?: string;
          p_notes?: string;
          p_linked_event?: string;
          p_category?: string;
          p_set_in_progress?: boolean;
          p_actor_bubble_user_id?: string;
          p_actor_auth_user_id?: string;
          p_source_shift?: string;
        };
        Returns: Json;
      };
      timesheet_edit_times: {
        Args: { ts_id: string; new_start: string; new_end: string };
        Returns: undefined;
      };
      timesheet_enter_off_time: {
        Args: { ts_id: string; off_time: string; explanation: string };
        Returns: undefined;
      };
      timesheet_reinstate: {
        Args: {
          p_timesheet_id: string;
          p_actor_bubble_user_id?: string;
          p_actor_auth_user_id?: string;
          p_reason?: string;
        };
        Returns: Json;
      };
      timesheet_reject: {
        Args: { ts_id: string; reason: string };
        Returns: undefined;
      };
      timesheet_resubmit: {
        Args: { ts_id: string; response: string };
        Returns: undefined;
      };
      timesheet_update_notes: {
        Args: { ts_id: string; new_notes: string };
        Returns: undefined;
      };
      timesheet_withdraw_own: {
        Args: { p_timesheet_id: string };
        Returns: Json;
      };
      trade_board_for_user: {
        Args: { p_lim?: number };
        Returns: {
          shift_id: string;
          event_id: string;
          event_name: string;
          venue_id: string;
          venue_name: string;
          venue_state: string;
          event_divisions: string[];
          shift_type: string;
          start_date: string;
          end_date: string;
          required_roles: string[];
          original_provider_id: string;
          original_provider_name: string;
          trade_notes: string;
          offered_at: string;
        }[];
      };
      unarchive_thread_global: {
        Args: { p_thread_id: string; p_user_id: string };
        Returns: undefined;
      };
      unpin_message: {
        Args: { p_thread_id: string; p_message_id: string };
        Returns: undefined;
      };
      upcoming_projects: {
        Args: { p_search?: string; p_state?: string; p_order?: string; p_limit?: number };
        Returns: {
          project_id: string;
          project_number: number;
          project_name: string;
          client_name: string;
          state_abbr: string;
          venue_name: string;
          venue_address: string;
          project_status: string;
          session_id: string;
          first_day: string;
          last_day: string;
        }[];
      };
      update_candidate_status: {
        Args: { p_candidate_id: string; p_new_status: string; p_actor_id?: string };
        Returns: undefined;
      };
      update_channel: {
        Args: {
          p_thread_id: string;
          p_name?: string;
          p_description?: string;
          p_visibility_type?: string;
          p_visible_regions?: string[];
          p_visible_venues?: string[];
          p_division_visibility?: string[];
          p_icon?: string;
        };
        Returns: undefined;
      };
      update_member_role: {
        Args: { p_thread_id: string; p_target_user_id: string; p_new_role: string; p_actor_id: string };
        Returns: undefined;
      };
      update_my_activity_heartbeat: {
        Args: { p_action: string };
        Returns: undefined;
      };
      update_my_notification_prefs: {
        Args: { p_prefs: Json };
        Returns: Json;
      };
      update_my_profile: {
        Args: { p_updates: Json };
        Returns: undefined;
      };
      update_unit_status_mdt: {
        Args: { p_unit_bubble_id: string; p_new_status: string; p_oos_reason?: string };
        Returns: {
          active_incident_bubble_id: string | null;
          active_incident_id: string | null;
          asset_type: string | null;
          bubble_id: string;
          created_at: string;
          crew_1: string | null;
          crew_2: string | null;
          crew_data: Json | null;
          crew_names: string | null;
          current_latitude: number | null;
          current_longitude: number | null;
          event_id: string | null;
          id: string;
          last_gps_update: string | null;
          meal_counter: number;
          next_shift_start: string | null;
          oos_location: string | null;
          oos_notes: string | null;
          oos_reason: string | null;
          post: string | null;
          shift_end: string | null;
          status: string;
          status_changed_at: string | null;
          sync_source: string | null;
          total_responses: number;
          transport_mode: string | null;
          unit_id_searchable: string | null;
          unit_type: string | null;
          updated_at: string;
        };
      };
      upsert_venue_event_counts_bulk: {
        Args: { p_records: Json };
        Returns: undefined;
      };
      user_shift_stats_live: {
        Args: { p_bubble_user_ids: string[]; p_week_anchor?: string; p_shift_end?: string };
        Returns: {
          bubble_user_id: string;
          weekly_total_hours: number;
          weekly_assigned_hours: number;
          weekly_shift_count: number;
          last_shift_end: string;
          next_shift_start: string;
        }[];
      };
      venue_zone_first: {
        Args: { venue_zone: string; own_zone: string };
        Returns: string;
      };
      verify_training: {
        Args: { p_training_id: string; p_verified: boolean };
        Returns: undefined;
      };
      workload_around: {
        Args: { p_times: Json };
        Returns: {
          key: string;
          bubble_user_id: string;
          weekly_total_hours: number;
          weekly_assigned_hours: number;
          weekly_shift_count: number;
          last_shift_end: string;
          next_shift_start: string;
        }[];
      };
    };
    Enums: { [_ in never]: never };
    CompositeTypes: { [_ in never]: never };
  };
};

/** The procedures that change nothing. */
export const READING_PROCEDURES: ReadonlySet<string> = new Set([
  'admin_search_users',
  'admin_user_stats',
  'build_bid_assigned_notifications',
  'clock_time',
  'count_open_event_charts',
  'event_zone',
  'feed_page',
  'feed_review_count',
  'find_charts',
  'get_active_sod_events',
  'get_all_state_statuses',
  'get_channel_details',
  'get_chart_counts_of_events',
  'get_event_cards',
  'get_event_chart_counts',
  'get_event_crew_roster',
  'get_event_providers',
  'get_event_unit_tours',
  'get_frequent_complaints',
  'get_hospital_transports',
  'get_hviv_appointments',
  'get_missed_timesheet_passes',
  'get_my_assigned_pickups',
  'get_my_equipment',
  'get_my_open_charts',
  'get_my_unfinished_hours',
  'get_my_uniform_handoffs',
  'get_ops_staff',
  'get_pinned_messages',
  'get_recent_complaints',
  'get_recipient_shifts',
  'get_shift_request_recipient_bubble_ids',
  'get_sms_channel_summary',
  'get_sms_conversations',
  'get_thread_member_profiles',
  'get_treatments_needing_notes',
  'get_uniform_orders',
  'get_uniform_pipeline',
  'get_unread_counts',
  'get_unresolved_sms_count',
  'guardian_link_token',
  'guardian_request',
  'has_arrived',
  'my_shift_responses',
  'next_incident_num',
  'next_unknown_pseudonym',
  'old_care_team_files',
  'open_shifts_for_user',
  'pending_approval_count',
  'pending_approval_groups',
  'project_hub',
  'reaffirmation_pending_for_me',
  'recruitment_campaign_analytics',
  'recruitment_campaign_candidates',
  'recruitment_candidate_file',
  'recruitment_duplicate_emails',
  'recruitment_duplicate_groups',
  'recruitment_filter_options',
  'recruitment_interviews',
  'recruitment_pipeline_stats',
  'resolve_event_poc_contacts',
  'rpc_shift_activity_log',
  'scheduling_events',
  'scheduling_shifts',
  'search_chat_users',
  'shift_interest_count',
  'shift_responses_for_shift',
  'shift_team_for_shift',
  'similar_open_shifts',
  'state_time_zone',
  'trade_board_for_user',
  'upcoming_projects',
  'user_shift_stats_live',
  'venue_zone_first',
  'workload_around',
]);

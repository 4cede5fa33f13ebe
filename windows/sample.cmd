@start "" "%~dp0Tavrin.exe" "--game_data_root=%~dp0sample" %*
